import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { loyaltyData } from './loyaltyData.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  prefetch(tabs) {
    for (const tab of tabs) void loyaltyData.getJsonLoyaltyData(tab)
  },
  missing() {
    const isLoaded = Object.values(state.jsonLoyaltyLoadStatus).every((status) => status.isLoaded)
    return isLoaded ? undefined : 'loading loyalty'
  },
}
