import { kinds, pricedKinds, wholeNumber, type Kind, type LoyaltyTotals } from './amounts.ts'
import { loyaltyStore } from './loyaltyStore.ts'

const units = {
  points: 'point',
  checkins: 'check-in',
  qrscans: 'QR scan',
  social_shares: 'social share',
}

/** How loyalty tabs word amounts. "[newline]" stands for a line break, which `messages.tell` makes. */
export const wording = {
  points(totals?: LoyaltyTotals): string {
    return String(totals?.points ?? 0)
  },

  /** "<prefix> 1 point, 2 check-ins<suffix>"; the last text when there is nothing to count. */
  amounts(totals: LoyaltyTotals, prefix = '', suffix = '', otherwise = ''): string {
    if (!pricedKinds.some((kind) => wholeNumber(totals[kind]) > 0)) return otherwise
    const parts = kinds
      .map((kind) => ({ kind, amount: wholeNumber(totals[kind]) }))
      .filter(({ amount }) => amount > 0)
      .map(({ kind, amount }) => `${amount} ${unit(kind, amount)}`)
    return `${prefix} ${parts.join(', ')}${suffix}`
  },

  /** What new totals add to the stored ones, put in the place of "[points]" in the owner's text. */
  forShare(totals: LoyaltyTotals, template: string | null | undefined, tabId: string | number): string {
    const before = loyaltyStore.totals(tabId)
    const earned = pricedKinds
      .map((kind) => ({ kind, amount: difference(before[kind], totals[kind]) }))
      .filter(({ amount }) => amount !== 0)
      .map(({ kind, amount }) => `+${amount} ${title(kind, amount)}`)
      .join(', ')
    return template ? template.replace('[points]', () => earned) : earned
  },

  spent(amounts: LoyaltyTotals): string {
    const lines = kinds
      .filter((kind) => wholeNumber(amounts[kind]) > 0)
      .map((kind) => `[newline] ${String(amounts[kind])} ${title(kind, wholeNumber(amounts[kind]))}`)
    return `You spent:${lines.join('')} [newline]`
  },

  earned(before: LoyaltyTotals | undefined, after: LoyaltyTotals): string {
    const lines = kinds
      .map((kind) => ({ kind, amount: difference(before?.[kind], after[kind]) }))
      .filter(({ amount }) => amount !== 0)
      .map(({ kind, amount }) => `[newline]+${amount} ${title(kind, amount)}`)
    return `You have earned:${lines.join('')} [newline]`
  },

  added(added: LoyaltyTotals): string {
    const nothing = { points: 0, checkins: 0, qrscans: 0, social_shares: 0 }
    return wording.earned(nothing, added)
  },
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
