import type { Tab } from '../core/types.ts'
import type { PanelConfig } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import { stateView } from '../ui/stateView.ts'
import { CoverFlow } from './coverFlow.ts'
import { photoGrid } from './photoGrid.ts'
import { photosOf } from './photos.ts'

export const gallery = {
  /** The photos in perspective that were built last. */
  cover_slider: undefined as CoverFlow | undefined,

  /** The description of a gallery: a grid of tiles, or photos in perspective. */
  createGalleryPanel(_name: string, title: string, _more: 0 | 1, tab: Tab): PanelConfig {
    const photos = photosOf(tab)
    const isGrid = tab.galleryType === 'grid'
    const config = { title, cls: 'page', bodyStyle: pageBackground(tab), bodyCls: 'tab_background_image' }
    if (photos.length === 0) return { ...config, content: stateView('empty') }
    if (isGrid) return { ...config, scroll: true, items: [photoGrid.createGalleryGrid(title, photos, tab)] }
    return {
      ...config,
      scroll: false,
      layout: 'fit',
      items: [(gallery.cover_slider = new CoverFlow(photos))],
    }
  },
}
