import { deviceId, lacksDeviceId } from '../core/device.ts'
import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { loyaltyData } from './loyaltyData.ts'
import { loyaltyStore } from './loyaltyStore.ts'
import { wording } from './wording.ts'

/** What the start of an app with loyalty tabs waits for, and the points that the account shows. */
export const feature: Feature = {
  prefetch: (tabs) => Promise.all(tabs.map((tab) => loyaltyData.load(tab))),
  missing() {
    // Whose points these are is known when a new phone has told its id: that may take longer than the start.
    if (lacksDeviceId(deviceId())) return undefined
    const isLoaded = Object.values(state.jsonLoyaltyLoadStatus).every((status) => status.isLoaded)
    return isLoaded ? undefined : 'loading loyalty'
  },
  calls: {
    loyaltyTotals: (tabId) => loyaltyStore.totals(tabId),
    loyaltyAmounts: (totals, prefix, suffix, otherwise) => wording.amounts(totals, prefix, suffix, otherwise),
  },
}
