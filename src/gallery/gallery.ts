import type { Tab } from '../core/types.ts'
import { Panel, type PanelConfig } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import { stateView } from '../ui/stateView.ts'
import { CoverFlow } from './coverFlow.ts'
import { galleryData } from './galleryData.ts'
import { photoGrid } from './photoGrid.ts'
import { photosOf } from './photos.ts'

export const gallery = {
  /** The photos in perspective that were built last. */
  cover_slider: undefined as CoverFlow | undefined,

  /** The description of a gallery: a grid of tiles, or photos in perspective. */
  createGalleryPanel(_name: string, title: string, _more: 0 | 1, tab: Tab): PanelConfig {
    const config = { title, cls: 'page', bodyStyle: pageBackground(tab), bodyCls: 'tab_background_image' }
    if (galleryData.json_GalleryInfo) return { ...config, ...photosIn(tab, title) }
    return { ...config, scroll: false, layout: 'fit', items: [latePhotos(tab, title)] }
  },
}

function photosIn(tab: Tab, title: string): PanelConfig {
  const photos = photosOf(tab)
  if (photos.length === 0) return { content: stateView('empty') }
  if (tab.galleryType === 'grid') {
    return { scroll: true, items: [photoGrid.createGalleryGrid(title, photos, tab)] }
  }
  return { scroll: false, layout: 'fit', items: [(gallery.cover_slider = new CoverFlow(photos))] }
}

/** Photos that the start could not have: the tab asks for them itself. */
function latePhotos(tab: Tab, title: string): Panel {
  const panel = new Panel({ layout: 'fit', scroll: false, content: stateView('loading') })
  const load = async () => {
    panel.setContent(stateView('loading'))
    await galleryData.getJsonGalleryInfo()
    if (panel.destroyed) return
    if (!galleryData.json_GalleryInfo) panel.setContent(stateView('failed', { retry: () => void load() }))
    else {
      panel.setContent('')
      panel.add(new Panel(photosIn(tab, title)))
    }
  }
  return panel.on('render', () => void load())
}
