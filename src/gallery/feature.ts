import type { Feature } from '../core/feature.ts'
import { showMore } from '../shell/showMore.ts'
import { gallery } from './gallery.ts'
import './gallery.css'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    gallery: {
      bar: (tab) => gallery.createGalleryPanel(tab.name, tab.label, 0, tab),
      list: (tab) =>
        showMore(gallery.createGalleryPanel(tab.name, tab.label, 1, tab), { tab, variable: 'gallery_panel' }),
    },
  },
}
