import { publish } from '../core/publish.ts'
import { gallery } from './gallery.ts'
import { galleryData } from './galleryData.ts'
import { photoItems } from './photoCarousel.ts'
import { photoGrid } from './photoGrid.ts'

export function publishNames(): void {
  for (const record of [galleryData, gallery, photoGrid, photoItems]) publish(record)
}
