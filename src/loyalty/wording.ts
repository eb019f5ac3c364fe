import type { Panel } from '../screen/index.ts'
import { HtmlHelper } from './htmlHelper.ts'
import { kinds, pricedKinds, wholeNumber, type Kind, type LoyaltyTotals } from './amounts.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'

const units = {
  points: 'point',
  checkins: 'check-in',
  qrscans: 'QR scan',
  social_shares: 'social share',
}

/** What staff have entered to redeem or award. */
export interface RedeemValues extends LoyaltyTotals {
  password?: string | undefined
}

/** How loyalty tabs word amounts. "[newline]" stands for a line break, which `HtmlHelper.Alert` makes. */
export const FormatHelper = {
  GetPointSummaryHtml(totals?: LoyaltyTotals): string {
    return String(totals?.points ?? 0)
  },

  /** Shows the points in the head of a tab. */
  UpdatePointsPanel(panel: Panel, totals?: LoyaltyTotals): void {
    const place = panel.el.querySelector('.points_total')
    if (place) place.textContent = FormatHelper.GetPointSummaryHtml(totals)
  },

  /** "<prefix> 1 point, 2 check-ins<suffix>"; the last text when there is nothing to count. */
  GetForrmatedPoint(totals: LoyaltyTotals, prefix = '', suffix = '', otherwise = ''): string {
    if (!pricedKinds.some((kind) => wholeNumber(totals[kind]) > 0)) return otherwise
    const parts = kinds
      .map((kind) => ({ kind, amount: wholeNumber(totals[kind]) }))
      .filter(({ amount }) => amount > 0)
      .map(({ kind, amount }) => `${amount} ${unit(kind, amount)}`)
    return `${prefix} ${parts.join(', ')}${suffix}`
  },

  /** What new totals add to the stored ones, put in the place of "[points]" in the owner's text. */
  GetFormatedPointForShare(
    totals: LoyaltyTotals,
    template: string | null | undefined,
    tabId: string | number,
  ): string {
    const before = LOYALTY_REPOSITORY.GetUserPoints(tabId)
    const earned = pricedKinds
      .map((kind) => ({ kind, amount: difference(before[kind], totals[kind]) }))
      .filter(({ amount }) => amount !== 0)
      .map(({ kind, amount }) => `+${amount} ${title(kind, amount)}`)
      .join(', ')
    return template ? template.replace('[points]', () => earned) : earned
  },

  /** Whether the user's totals cover the price of an offer. An amount that is missing on either side doesn't. */
  GetMarkRemeed(offer: LoyaltyTotals, totals: LoyaltyTotals): boolean {
    return pricedKinds.every((kind) => wholeNumber(offer[kind]) <= wholeNumber(totals[kind]))
  },

  /** Whether the values can be sent as far as the form alone can tell. */
  CheckRedeemings(values: RedeemValues, showErrors: boolean): boolean {
    const problem = problemOf(values)
    if (problem && showErrors) HtmlHelper.Alert('Sorry', `${problem} [newline]`)
    return !problem
  },

  SuccessSpendedPointsMessage(amounts: LoyaltyTotals): string {
    const lines = kinds
      .filter((kind) => wholeNumber(amounts[kind]) > 0)
      .map((kind) => `[newline] ${String(amounts[kind])} ${title(kind, wholeNumber(amounts[kind]))}`)
    return `You spent:${lines.join('')} [newline]`
  },

  SuccessEarnedPointsMessage(before: LoyaltyTotals | undefined, after: LoyaltyTotals): string {
    const lines = kinds
      .map((kind) => ({ kind, amount: difference(before?.[kind], after[kind]) }))
      .filter(({ amount }) => amount !== 0)
      .map(({ kind, amount }) => `[newline]+${amount} ${title(kind, amount)}`)
    return `You have earned:${lines.join('')} [newline]`
  },

  SuccessAddedPointsMessage(added: LoyaltyTotals): string {
    const nothing = { points: 0, checkins: 0, qrscans: 0, social_shares: 0 }
    return FormatHelper.SuccessEarnedPointsMessage(nothing, added)
  },
}

function problemOf({ password, ...amounts }: RedeemValues): string | undefined {
  if (Number.isNaN(wholeNumber(amounts.points))) return 'Points must be a number.'
  const given = pricedKinds.map((kind) => amounts[kind])
  const isNothing = given.every((amount) => amount !== undefined && wholeNumber(amount) <= 0)
  if (isNothing || given.some((amount) => wholeNumber(amount) < 0)) {
    return 'Please check the redeem values and try again.'
  }
  return password ? undefined : 'Password required to redeem this offer'
}

/** 0 also when one of the two is unknown. */
function difference(before: unknown, after: unknown): number {
  const [from, to] = [wholeNumber(before), wholeNumber(after)]
  return from >= 0 && to >= 0 ? to - from : 0
}

function unit(kind: Kind, amount: number): string {
  return amount === 1 ? units[kind] : `${units[kind]}s`
}

function title(kind: Kind, amount: number): string {
  return unit(kind, amount).replace(/\b[a-z]/g, (letter) => letter.toUpperCase())
}
