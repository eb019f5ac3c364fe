import type { Feature } from '../core/feature.ts'
import './loyalty.css'
import { buttonsOf, loyaltyTab } from './loyaltyTab.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    loyalty: {
      bar: (tab) => loyaltyTab.open(tab.label, tab.tab_id, true, { tab }),
      list: (tab) => loyaltyTab.open(tab.label, tab.tab_id, false, { tab }),
      buttons: (_tab, card) => buttonsOf(card),
    },
  },
  calls: {
    openLoyaltyTab: (title, tabId, isMain, options) => loyaltyTab.open(title, tabId, isMain, options),
  },
}
