import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of loyalty tabs, stamp cards and coupons: variables, with their values before the start. */
export const loyaltyState = {
  jsonLoyaltyLoadStatus: {} as Record<string, { isLoaded: boolean; name: string; tab_id: string }>,
  loyalty_is_in_app: false,
  global_loyalty_in_app: false as OpenPanel,
  global_moretierloyalty_in_app: false as OpenPanel,
}

/** What `loyalty/` does for code that can't import it. */
export interface LoyaltyCalls {
  /** What the user has earned in a loyalty tab. */
  loyaltyTotals(tabId: string): object
  /** The totals as a text, between a prefix and a suffix; else, when nothing has been earned, the last text. */
  loyaltyAmounts(totals: object, prefix: string, suffix: string, otherwise: string): string
  /** Opens a loyalty tab; as a page when it is no main tab. */
  openLoyaltyTab(
    title: string,
    tabId: string,
    isMainTab: boolean,
    options?: { onBackFunction?: () => void },
  ): unknown
}
