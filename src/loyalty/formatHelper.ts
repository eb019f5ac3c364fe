import type { LoyaltyTotals } from './loyaltyStore.ts'

/** How the loyalty tabs read and word amounts. */
export const FormatHelper = {
  /** Whether the user's totals cover the price of an offer. An amount that is missing on either side doesn't. */
  GetMarkRemeed(offer: LoyaltyTotals, totals: LoyaltyTotals): boolean {
    return (['points', 'checkins', 'qrscans'] as const).every(
      (kind) => wholeNumber(offer[kind]) <= wholeNumber(totals[kind]),
    )
  },
}

function wholeNumber(value: unknown): number {
  return parseInt(String(value), 10)
}
