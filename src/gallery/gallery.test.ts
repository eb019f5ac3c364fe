import { expect, test, vi } from 'vitest'
import { photoGrid } from './photoGrid.ts'
import { photosOf } from './photos.ts'
import { galleryData } from './galleryData.ts'

test.each([
  [320, 12, 102],
  [375, 30, 121],
  [768, 30, 105],
  [375, 1, 196],
  [375, 2, 183],
  [100, 5, 196],
])('in a window of %i px, %i photos have tiles of %i px', (width, count, size) => {
  vi.stubGlobal('innerWidth', width)
  expect(photoGrid.calculateTileSize(count)).toBe(size)
})

test('a gallery shows its own photos and those of all', () => {
  galleryData.json_GalleryInfo = [
    { tab_id: 41, image: 'own' },
    { tab_id: '', image: 'shared' },
    { tab_id: '42', image: 'other' },
  ]
  const tab = { tab_id: '41', tab_parent_id: '0', name: 'gallery', label: 'Pictures' }
  expect(photosOf(tab).map(({ image }) => image)).toEqual(['own', 'shared'])
  galleryData.json_GalleryInfo = undefined
  expect(photosOf(tab)).toEqual([])
})
