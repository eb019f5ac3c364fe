/** What a user has collected, or what an offer costs; whole numbers or their texts. */
export interface LoyaltyTotals {
  points?: unknown
  checkins?: unknown
  qrscans?: unknown
  social_shares?: unknown
}

export type Kind = keyof LoyaltyTotals

/** What an offer can cost. */
export const pricedKinds = ['points', 'checkins', 'qrscans'] as const

export const kinds = [...pricedKinds, 'social_shares'] as const

/** Reads the whole number at the start of a text; NaN when there is none. */
export function wholeNumber(value: unknown): number {
  return parseInt(String(value), 10)
}

/** Totals less amounts. What is missing on either side counts as 0. */
export function minus(totals: LoyaltyTotals, amounts: LoyaltyTotals): Record<Kind, number> {
  return plus(totals, amounts, -1)
}

/** Totals and amounts together, these as often as `times` says. */
export function plus(totals: LoyaltyTotals, amounts: LoyaltyTotals, times = 1): Record<Kind, number> {
  const sum = (kind: Kind) => (wholeNumber(totals[kind]) || 0) + times * (wholeNumber(amounts[kind]) || 0)
  return {
    points: sum('points'),
    checkins: sum('checkins'),
    qrscans: sum('qrscans'),
    social_shares: sum('social_shares'),
  }
}
