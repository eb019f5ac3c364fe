import { publish } from '../core/publish.ts'
import { galleryData } from './galleryData.ts'

export function publishNames(): void {
  publish(galleryData)
}
