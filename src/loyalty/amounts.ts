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

/** Reads the whole number at the start of a text, "1,000" or "1.000" as a thousand; NaN when there is none. */
export function wholeNumber(value: unknown): number {
  return typeof value === 'number' ? Math.trunc(value) : parseInt(withoutMarks(String(value)), 10)
}

/** A text without the marks between thousands. */
export function withoutMarks(text: string): string {
  return text.replace(/[.,\s](?=\d{3}\b)/g, '')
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

/**
 * A number that falls with each redemption: the points and, as an offer may cost those alone, a small fraction for each check-in
 * and scan. It is a power of 2, with which sums are exact.
 */
export function worth(totals: LoyaltyTotals): number {
  const { points, checkins, qrscans } = plus({}, totals)
  return points + (checkins + qrscans) / 2 ** 20
}
