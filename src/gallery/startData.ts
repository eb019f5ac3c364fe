import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { galleryData } from './galleryData.ts'

/** What the start of an app with a gallery waits for. */
export const feature: Feature = {
  prefetch: () => galleryData.getJsonGalleryInfo(),
  missing: () => (state.gallery_is_in_app && !galleryData.json_GalleryInfo ? 'loading gallery' : undefined),
}
