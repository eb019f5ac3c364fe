import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { moveMethods } from '../core/publishedMethods.ts'
import { about } from './about.ts'
import { AboutWidget } from './aboutWidget.ts'
import './about.css'

export const feature: Feature = {
  publish() {
    publish(about)
    moveMethods(AboutWidget, { _createDetailsItem: 'detailRow', _createDetailsItemFromHtml: 'htmlRow' })
  },
  tabTypes: {
    about: {
      bar: (tab) => about.createAboutWidgetTab(tab.label, { tab, isMainTab: true }),
      list: (tab) => about.createAboutWidgetTab(tab.label, { tab }),
      buttons: (_tab, card) => (card ? [] : undefined),
    },
  },
  calls: {
    onAbout: () => about.onAbout(),
    onPreferences: () => about.onPreferences(),
    launchContactPopup: (...details) => void about.launchContactPopup(...details),
  },
}
