import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { about } from './about.ts'
import './about.css'

export const feature: Feature = {
  publish: () => publish(about),
  widgets: {
    about: {
      bar: (tab) => about.createAboutWidgetTab(tab.label, { tab, isMainTab: true }),
      list: (tab) => about.createAboutWidgetTab(tab.label, { tab }),
    },
  },
  titleBar: () => [],
  offers: {
    onAbout: () => about.onAbout(),
    onPreferences: () => about.onPreferences(),
    launchContactPopup: (...details) => void about.launchContactPopup(...details),
  },
}
