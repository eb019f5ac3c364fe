import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import './loyalty.css'
import { loyaltyData } from './loyaltyData.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'
import { buttonsOf, loyaltyTab } from './loyaltyTab.ts'
import { publishNames } from './names.ts'
import { FormatHelper } from './wording.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    loyalty: {
      bar: (tab) => loyaltyTab.CreateLoyaltyPanel(tab.label, tab.tab_id, true, { tab }),
      list: (tab) => loyaltyTab.CreateLoyaltyPanel(tab.label, tab.tab_id, false, { tab }),
      buttons: (_tab, card) => buttonsOf(card),
    },
  },
  prefetch(tabs) {
    for (const tab of tabs) void loyaltyData.getJsonLoyaltyData(tab)
  },
  missing() {
    const isLoaded = Object.values(state.jsonLoyaltyLoadStatus).every((status) => status.isLoaded)
    return isLoaded ? undefined : 'loading loyalty'
  },
  calls: {
    GetUserPoints: (tabId) => LOYALTY_REPOSITORY.GetUserPoints(tabId),
    GetForrmatedPoint: (totals, prefix, suffix, otherwise) =>
      FormatHelper.GetForrmatedPoint(totals, prefix, suffix, otherwise),
    CreateLoyaltyPanel: (title, tabId, isMain, options) =>
      loyaltyTab.CreateLoyaltyPanel(title, tabId, isMain, options),
  },
}
