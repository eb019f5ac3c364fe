import { recordsIn } from '../core/isRecord.ts'
import type { Tab } from '../core/types.ts'
import { galleryData } from './galleryData.ts'

/** A photo as the service sends it. Title and description are HTML of the owner. */
export interface GalleryImage {
  /** The gallery tab that it belongs to; every one when empty. */
  tab_id?: string | number | null
  image: string
  /** What its reviews are kept under. */
  image_id?: string | number
  title?: unknown
  description?: unknown
  /** The average of its reviews, from 0 to 50. */
  rating?: number | string | null
}

/** The photos of a gallery tab in the owner's order; all of them without a tab. */
export function photosOf(tab: Tab | undefined): GalleryImage[] {
  return recordsIn<GalleryImage>(galleryData.json_GalleryInfo).filter(
    ({ tab_id, image }) => image && (!tab || !tab_id || String(tab_id) === String(tab.tab_id)),
  )
}

/** The title or description as HTML. */
export function htmlOf(text: unknown): string {
  return typeof text === 'string' || typeof text === 'number' ? String(text) : ''
}

/** What a screen reader says of a photo. */
export function nameOf({ title }: GalleryImage): string {
  const { body } = new DOMParser().parseFromString(htmlOf(title), 'text/html')
  return body.textContent?.trim() || 'Photo'
}
