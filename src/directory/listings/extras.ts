import { render } from 'lit-html'
import { calls } from '../../core/calls.ts'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import type { Component, Item } from '../../screen/index.ts'
import { Analytics } from '../../services/analytics.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { openPages } from '../../shell/page.ts'
import { tiers } from '../../shell/tiers.ts'
import { button } from '../../ui/button.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { withCode } from '../../ui/withCode.ts'
import { plainText } from '../plainText.ts'
import { reviews, type ReviewModule } from '../reviews/reviews.ts'
import type { DirectoryListing } from '../types.ts'
import './listings.css'

/** What stands below a listing's own page, and what happens when that is shown. */
export const listingExtras = {
  functionsOf(listing: DirectoryListing): Item[] {
    return [listingExtras.functionButtons(listing)]
  },

  /** Buttons for its reviews, for booking it and for the tabs that it leads to. */
  functionButtons(listing: DirectoryListing): Item {
    const items = [...reviewsButton(listing), ...bookingButton(listing), ...tabButtons(listing)]
    return items.length > 0 ? { cls: 'directoryFunctionContainer', items } : { xtype: 'component' }
  },

  /** Runs each time the page of a listing is shown. Patches give the listing alone. */
  pageShown(listing: DirectoryListing, page = openPages().at(-1) ?? state.mainApp?.activeItem): void {
    const { location_name = '', location_id = '', location_directory_id = '', location_rating } = listing
    Analytics.trackGEOListingItemView(location_name, location_id, location_directory_id)
    if (!state.directoryReviewsEnabled) return
    const module = reviewsOf(listing, false)
    const stars = module.reviewStarHTML(location_rating)
    listingExtras.redrawStars = () => drawStars(page, stars, module)
    listingExtras.redrawStars()
  },

  /** Draws the stars of the listing shown last, after its content has been replaced. */
  redrawStars(): void {},
}

/** The places on the pages that have their stars. */
const drawn = new WeakSet<Element>()

/** The owner's page says where the stars stand. A tap on them opens the reviews. */
function drawStars(page: Component | undefined, stars: string, module: ReviewModule): void {
  for (const place of page?.el.querySelectorAll<HTMLElement>('.ratingContainer') ?? []) {
    if (drawn.has(place)) continue
    drawn.add(place)
    render(ownerHtml(stars), place)
    place.tabIndex = 0
    place.setAttribute('role', 'button')
    if (!place.textContent?.trim()) place.setAttribute('aria-label', 'Reviews')
    place.addEventListener('click', () => void module.show())
    place.addEventListener('keydown', ({ key }) => {
      if (key === 'Enter') void module.show()
    })
  }
}

function reviewsOf({ location_name, location_id }: DirectoryListing, autoShow: boolean): ReviewModule {
  const title = plainText(location_name)
  return new reviews.ReviewModule({ title, type: 'location', objectID: location_id, autoShow })
}

function reviewsButton(listing: DirectoryListing): Item[] {
  if (!state.directoryReviewsEnabled) return []
  return [functionButton('Reviews', () => void reviewsOf(listing, true))]
}

function bookingButton({ location_events_tab_id: id }: DirectoryListing): Item[] {
  const tab = Number(id) > 0 && tabOf(id)
  if (!tab) return []
  const text = tab.label === 'Listing Booking' ? 'Book Now' : tab.label
  return [functionButton(text, () => withCode('event', () => calls.showEventsWidget?.(tab)))]
}

function tabButtons({ location_function }: DirectoryListing): Item[] {
  const links = readJson(location_function)
  if (!Array.isArray(links)) return []
  return links.filter(isRecord).flatMap(({ id, label }) => {
    const tab = tabOf(id)
    if (!tab) return []
    return functionButton(typeof label === 'string' ? label : tab.label, () => {
      tiers.showWidgetById(tab.tab_id)
    })
  })
}

function tabOf(id: unknown): Tab | undefined {
  return dispatch.findTabById(state.json_Tab_buf?.tabs, id as string)
}

function functionButton(text: string, handler: () => void): Item {
  return button.createConfig({ text, cls: 'directoryFunctionButton', handler })
}
