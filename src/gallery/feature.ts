import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { galleryData } from './galleryData.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  prefetch: () => void galleryData.getJsonGalleryInfo(),
  missing: () => (state.gallery_is_in_app && !state.json_GalleryInfo ? 'loading gallery' : undefined),
}
