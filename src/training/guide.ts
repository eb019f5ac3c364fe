import { html, type TemplateResult } from 'lit-html'
import { settings } from '../core/settings.ts'
import { Carousel } from '../screen/carousel.ts'
import { Component, Toolbar, type Item } from '../screen/index.ts'
import { pauseVideos } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { videoPlaceholder } from '../ui/videoPlaceholder.ts'
import type { GuidePage, TrainingExercise } from './types.ts'

/** How the service cuts its pictures, for the strip and for the large guide. */
const cuts = { small: '150x100/crop', large: '275x150/pad' }

/** The pictures of how an exercise is done, in a strip. A tap opens them large, with their texts. */
export function guideStrip({ title, guide }: TrainingExercise): Item[] {
  if (!Array.isArray(guide) || guide.length === 0) return []
  const large = largeGuide(title, guide)
  const strip = new Component({
    cls: 'exercise_guide_strip',
    content: html`${guide.map(
      (page, position) =>
        html`<button
          type="button"
          class="txt-exercise_guide-${position}"
          aria-label="Guide, page ${position + 1}"
          style="background-image: ${cssUrl(pictureOf(page, 'small'))}"
          @click=${() => large.show('pop')}
        ></button>`,
    )}`,
  })
  return [strip.on('destroy', () => large.destroy())]
}

/** The guide over the whole screen. It opens at the page that it has shown last. */
function largeGuide(title: string, guide: readonly GuidePage[]): Carousel {
  const close = button.createHeaderConfig({ text: 'Close', handler: () => void large.hide('pop') })
  const large: Carousel = new Carousel({
    cls: 'carousel_exercise_guide_large',
    label: title,
    ui: 'light',
    floating: true,
    modal: true,
    width: 300,
    height: 325,
    dockedItems: [new Toolbar({ cls: 'header_bar_standard', title, items: [{ xtype: 'spacer' }, close] })],
    items: guide.map((page) => ({ cls: 'exercise_guide', scroll: true, content: largePage(page) })),
    listeners: { hide: () => pauseVideos(large.el) },
  })
  return large
}

function largePage(page: GuidePage): TemplateResult {
  const picture = pictureOf(page, 'large')
  const id = videoOf(page)
  return html`
    ${
      id
        ? videoPlaceholder({ id, address: `https://www.${settings.youtubeHost}/watch?v=${id}`, picture })
        : html`<img src=${picture} alt="" />`
    }
    <div class="exercise_guide_text">${ownerHtml(page.text)}</div>
  `
}

function videoOf({ image, youtube }: GuidePage): string | undefined {
  return image ? undefined : youtube || undefined
}

function pictureOf(page: GuidePage, size: keyof typeof cuts): string {
  const id = videoOf(page)
  if (id) {
    return `${settings.youtubeThumbnailHost}/vi/${id}/${size === 'small' ? 'default' : 'hqdefault'}.jpg`
  }
  const file = page.image || 'el_default.png'
  return `${settings.fitnessTracker_url}resources/image/97/${cuts[size]}/fitness/${file}`
}
