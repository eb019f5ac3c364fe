import type { Feature } from '../core/feature.ts'
import { bars, takeBarsBack } from './bars.ts'
import { home } from './home.ts'
import './home.css'
import { fetchPictures } from './homeContent.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    index: {
      bar: (tab) => home.open(tab.label, { tabData: tab, isMainTab: true }),
      list: (tab) => home.open(tab.label, { tabData: tab }),
    },
  },
  prefetch: (tabs) => tabs.forEach(fetchPictures),
  calls: {
    setupTabbarAndHeaderBars: () => bars.setupTabbarAndHeaderBars(),
    resetTabbarAndHeaderBars: () => takeBarsBack(),
    resetHeaderbarStyle: () => bars.resetHeaderbarStyle(),
  },
}
