import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of loyalty tabs, stamp cards and coupons: variables, with their values before the start. */
export const loyaltyState = {
  jsonLoyaltyLoadStatus: {} as Record<string, { isLoaded: boolean; name: string; tab_id: string }>,
  loyalty_is_in_app: false,
  global_loyalty_in_app: false as OpenPanel,
  global_moretierloyalty_in_app: false as OpenPanel,
}

/** What `loyalty/` does for code that can't import it: nothing so far. */
export interface LoyaltyCalls {}
