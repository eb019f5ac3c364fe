import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { bars, takeBarsBack } from './bars.ts'
import { home } from './home.ts'
import './home.css'
import { fetchPictures } from './homeContent.ts'

export const feature: Feature = {
  publish() {
    publish(home)
    publish(bars)
  },
  tabTypes: {
    index: {
      bar: (tab) => home.createHomeWidgetTab(tab.label, { tabData: tab, isMainTab: true }),
      list: (tab) => home.createHomeWidgetTab(tab.label, { tabData: tab }),
    },
  },
  prefetch: (tabs) => tabs.forEach(fetchPictures),
  calls: {
    setupTabbarAndHeaderBars: () => bars.setupTabbarAndHeaderBars(),
    resetTabbarAndHeaderBars: () => takeBarsBack(),
    resetHeaderbarStyle: () => bars.resetHeaderbarStyle(),
  },
}
