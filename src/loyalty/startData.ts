import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { loyaltyData } from './loyaltyData.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'
import { FormatHelper } from './wording.ts'

/** What the start of an app with loyalty tabs waits for, and the points that the account shows. */
export const feature: Feature = {
  prefetch: (tabs) => Promise.all(tabs.map((tab) => loyaltyData.getJsonLoyaltyData(tab))),
  missing() {
    const isLoaded = Object.values(state.jsonLoyaltyLoadStatus).every((status) => status.isLoaded)
    return isLoaded ? undefined : 'loading loyalty'
  },
  calls: {
    GetUserPoints: (tabId) => LOYALTY_REPOSITORY.GetUserPoints(tabId),
    GetForrmatedPoint: (totals, prefix, suffix, otherwise) =>
      FormatHelper.GetForrmatedPoint(totals, prefix, suffix, otherwise),
  },
}
