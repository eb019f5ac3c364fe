import type { Feature } from '../core/feature.ts'
import { whenIdle } from '../core/idle.ts'
import { publish } from '../core/publish.ts'
import { moveMethods } from '../core/publishedMethods.ts'
import { dates } from '../ui/dates.ts'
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
  // The first question for the phone's time zone takes long: it is asked while the start waits for other things.
  prefetch: () => whenIdle(() => void dates.phoneZone()),
  calls: {
    onAbout: () => about.onAbout(),
    onPreferences: () => about.onPreferences(),
    launchContactPopup: (...details) => void about.launchContactPopup(...details),
  },
}
