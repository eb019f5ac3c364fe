import type { Tab } from '../core/types.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import type { ContentActionPayload } from '../shell/contentActions.ts'

/** What a home tab shows besides its tiles, as the builder writes it into `tab_blob_data`. */
export interface HomeContent {
  homeCarousel?: Partial<HomeCarouselData> | null
  newsTicker?: HomeNewsTickerData | null
}

export interface HomeCarouselData {
  carouselItems: HomeCarouselItem[] | null
  /** Where a picture stands that is lower than its page: "top", "center" or "bottom". */
  backgroundAlign: string | null
  /** Pictures are as wide as the page. */
  backgroundFullWidth: boolean | null
  /** Without a time the pages turn only by hand. */
  pageTurnIntervalMs: number | null
  pageTurnLoop: string | null
}

export interface HomeCarouselItem {
  backgroundImage: string
  homeButtonAction?: ContentActionPayload
}

export interface HomeNewsTickerData {
  newsRecords?: (HomeNewsTickerRecord | null)[] | null
}

export interface HomeNewsTickerRecord {
  headline?: string
  content_text?: string
  content_action?: ContentActionPayload
}

const carouselDefaults: HomeCarouselData = {
  carouselItems: [],
  backgroundAlign: 'bottom',
  backgroundFullWidth: false,
  pageTurnIntervalMs: 5000,
  pageTurnLoop: 'bounce',
}

/** The carousel of a home tab, with its pages settled: older tabs name their pictures in a text. */
export function completeCarousel(
  given: Partial<HomeCarouselData> | null,
  tab: Tab | undefined,
): HomeCarouselData & { carouselItems: HomeCarouselItem[] } {
  const data = { ...carouselDefaults, ...given }
  const items = Array.isArray(data.carouselItems) ? data.carouselItems.filter(Boolean) : []
  return { ...data, carouselItems: items.length > 0 ? items : olderPictures(tab?.gallery_images) }
}

/** The news of a home tab. Where one has no headline, its text takes that place. */
export function newsOf(data: HomeNewsTickerData | null): HomeNewsTickerRecord[] {
  const records = Array.isArray(data?.newsRecords) ? data.newsRecords.filter((one) => one !== null) : []
  return records.map((one) => (one.headline ? one : { ...one, headline: one.content_text, content_text: '' }))
}

function olderPictures(text: unknown): HomeCarouselItem[] {
  if (typeof text !== 'string') return []
  return [...text.matchAll(/(http.+?)"/g)].map(([, address = '']) => ({ backgroundImage: address }))
}

/** Has the browser fetch what the first look at a home tab shows, while the start still waits for other things. */
export function fetchPictures(tab: Tab): void {
  const content = tab.tab_blob_data as HomeContent | null | undefined
  const [first] = completeCarousel(content?.homeCarousel ?? null, tab).carouselItems
  const tiles = new DOMParser().parseFromString(String(tab.tab_blob ?? ''), 'text/html')
  const background = tab.bg && tab.bg !== 'false' && !tab.bg.startsWith('#') ? tab.bg : undefined
  const inTiles = [...tiles.images].map((image) => image.getAttribute('src'))
  for (const address of [background, first?.backgroundImage, ...inTiles])
    if (address) new Image().src = address
  // Its style sheets are read in the meantime, too.
  setTimeout(() => ownerHtml(String(tab.tab_blob ?? '')))
}
