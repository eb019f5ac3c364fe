import { html } from 'lit-html'
import type { Tab } from '../core/types.ts'
import type { Carousel } from '../screen/carousel.ts'
import { Component } from '../screen/index.ts'
import { photoCarousel } from './photoCarousel.ts'
import { nameOf, type GalleryImage } from './photos.ts'

/** The width of the narrowest and the widest tile, each with the margin beside it. */
const [narrowest, widest, margin] = [104, 200, 4]

/** Galleries that show all their photos at once. */
export const photoGrid = {
  /** The photos of each tab over the whole screen, by the tab's id; there once a first one has been tapped. */
  gallery_grid_carousel: {} as Record<string, Carousel | undefined>,

  createGalleryGrid(_title: string, photos: readonly GalleryImage[], tab: Tab): Component {
    let carousel: Carousel | undefined
    const open = (position: number) => {
      photoGrid.gallery_grid_carousel[tab.tab_id] = carousel ??= photoCarousel(photos, tab)
      photoGrid.galleryBindIndex(position, tab.tab_id)
      carousel.show('pop')
    }
    const grid = new Component({
      cls: 'gallery_grid',
      content: html`${photos.map((photo, at) => tile(photo, () => open(at)))}`,
    })
    const fit = () => photoGrid.refreshTileSize(photos.length, [grid.el])
    fit()
    window.addEventListener('resize', fit)
    grid.on('destroy', () => {
      window.removeEventListener('resize', fit)
      carousel?.destroy()
    })
    return grid
  },

  /** The size in pixels with which that many photos fill the window's width. */
  calculateTileSize(count: number): number {
    const perRow = Math.min(count, Math.floor(window.innerWidth / narrowest))
    return Math.min(widest, perRow > 0 ? Math.floor(window.innerWidth / perRow) : widest) - margin
  },

  /** Gives the tiles the size for that many photos, on all grids of the page unless some are named. */
  refreshTileSize(
    count: number,
    grids: Iterable<HTMLElement> = document.querySelectorAll('.gallery_grid'),
  ): void {
    const size = `${photoGrid.calculateTileSize(count)}px`
    for (const { style } of grids) style.setProperty('--tile', size)
  },

  galleryBindIndex(position: number, tabId: string): void {
    photoGrid.gallery_grid_carousel[tabId]?.setActiveItem(position)
  },
}

function tile(photo: GalleryImage, open: () => void) {
  return html`<button type="button" class="grid_image" @click=${open}>
    <img class="grid_image_button" src=${photo.image} alt=${nameOf(photo)} loading="lazy" decoding="async" />
  </button>`
}
