import { expect, test, vi } from 'vitest'
import { reviews, type ReviewModule } from '../directory/index.ts'
import { photoItems } from './photoCarousel.ts'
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
    { tab_id: 41, image: null },
    null,
  ]
  const tab = { tab_id: '41', tab_parent_id: '0', name: 'gallery', label: 'Pictures' }
  expect(photosOf(tab).map(({ image }) => image)).toEqual(['own', 'shared'])
  galleryData.json_GalleryInfo = undefined
  expect(photosOf(tab)).toEqual([])
})

test('the reviews of a photo have its title without markup, and give its stars back when they can not be had', () => {
  const made: ReviewModule[] = []
  const { ReviewModule: Original } = reviews
  class Watched extends Original {
    constructor(options: ConstructorParameters<typeof Original>[0]) {
      super(options)
      made.push(this)
    }
  }
  reviews.ReviewModule = Watched
  const tab = { tab_id: '41', tab_parent_id: '0', name: 'gallery', label: 'Pictures', reviews: '1' }
  for (const photo of [{ title: '<b>Tea &amp; cake</b>', rating: '38' }, {}]) {
    photoItems.gallery_createFullItem({ image: 'a.png', ...photo }, tab)
  }
  reviews.ReviewModule = Original
  expect(made.map(({ title, average }) => [title, average])).toEqual([
    ['Tea & cake', 38],
    ['Image Reviews', false],
  ])
})

test('a gallery opens its photos also after the same one has closed above it', () => {
  const tab = { tab_id: '41', tab_parent_id: '0', name: 'gallery', label: 'Pictures' }
  const [below, above] = [0, 1].map(() => photoGrid.createGalleryGrid('', [{ image: 'a.png' }], tab))
  const open = (grid = below) => grid?.el.querySelector('button')?.click()
  open(above)
  above?.destroy()
  open()
  expect(photoGrid.gallery_grid_carousel['41']?.shown).toBe(true)
})
