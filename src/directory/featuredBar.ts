import { html, type TemplateResult } from 'lit-html'
import { isRecord, recordsIn } from '../core/isRecord.ts'
import { Component } from '../screen/index.ts'
import { openCategory } from './categories.ts'
import { featuredArrival, featuredOf } from './directoryData.ts'
import { BarSlider } from './barSlider.ts'
import { entryPicture } from './entryPicture.ts'
import { plainText } from './plainText.ts'
import type { DirectorySkin } from './skin.ts'
import type { DirectoryCategory, DirectoryListing, DirectoryTabEntry, Id } from './types.ts'

interface FeaturedItem {
  id: Id
  title: string
  picture: string | undefined
}

/** A finger has left the bar, and it has come to rest, in ms. */
const restingTime = 150

/** A strip of entries that moves by itself: the tab's own ones, or what its featured category holds. */
export function featuredBar(skin: DirectorySkin, entries: readonly DirectoryTabEntry[]): Component {
  const own = entries.map(({ id, name, icon }) => ({ id, title: name, picture: icon }))
  const categoryId = skin.tab?.directory_featured_categoryId as Id | undefined
  const items = () => (categoryId ? featuredItems(categoryId) : own)
  const bar = new Component({ cls: 'direct_rotatePanel' })
  const draw = () => bar.setContent(strip(items(), skin))
  draw()
  // The start may not have it yet.
  if (categoryId && items().length === 0) void featuredArrival(categoryId)?.then(draw)
  const scroller = bar.el.querySelector<HTMLElement>('.directory_featured')
  if (scroller) bar.on('render', () => bar.on('destroy', startSlider(scroller)))
  return bar
}

function strip(items: readonly FeaturedItem[], skin: DirectorySkin): TemplateResult {
  const buttons = items.map(
    ({ id, title, picture }) =>
      html`<button type="button" class="fake" @click=${() => void openCategory(skin, { id, title })}>
        ${entryPicture(picture, skin.tab?.useIcon)}
        <span>${plainText(title)}</span>
      </button>`,
  )
  return html`<div class="directory_featured">${buttons}</div>`
}

/** The contents of a featured category, as the service has sent them. */
function featuredItems(categoryId: Id): FeaturedItem[] {
  const answer = featuredOf(categoryId)
  const { location: listings, directory: categories } = isRecord(answer) ? answer : {}
  if (Array.isArray(listings)) {
    return recordsIn<DirectoryListing>(listings).map((listing) => ({
      id: `${listing.location_directory_id}_${listing.location_id}`,
      title: listing.location_name ?? '',
      picture: listing.location_icon,
    }))
  }
  return recordsIn<DirectoryCategory>(categories).map(
    ({ directory_id = '', directory_name = '', directory_icon }) => ({
      id: directory_id,
      title: directory_name,
      picture: directory_icon,
    }),
  )
}

/** Lets a bar move, except under the user's finger. Gives the function that stops it for good. */
function startSlider(bar: HTMLElement): () => void {
  const slider = new BarSlider(bar)
  let isHeld = false
  let isDragged = false
  let resting: ReturnType<typeof setTimeout> | undefined
  const waitForRest = () => {
    clearTimeout(resting)
    resting = setTimeout(() => {
      isDragged = false
      slider.start()
      slider.settle()
    }, restingTime)
  }
  bar.addEventListener('touchstart', () => {
    isHeld = isDragged = true
    clearTimeout(resting)
    slider.pause()
  })
  for (const end of ['touchend', 'touchcancel']) {
    bar.addEventListener(end, () => {
      isHeld = false
      waitForRest()
    })
  }
  bar.addEventListener('scroll', () => {
    if (isDragged && !isHeld) waitForRest()
  })
  slider.start()
  return () => {
    clearTimeout(resting)
    slider.stop()
  }
}
