import { pricedKinds, wholeNumber, type LoyaltyTotals } from './amounts.ts'
import type { RedeemConditions } from './loyaltyStore.ts'
import { messages } from './messages.ts'

/** What staff have entered to redeem or award. */
export interface RedeemValues extends LoyaltyTotals {
  password?: string | undefined
}

/** Checks a redemption or an award against what the tab and its user allow. */
export const redeemChecks = {
  /** Whether the user's totals cover the price of an offer. An amount that is missing on either side doesn't. */
  isCovered(offer: LoyaltyTotals, totals: LoyaltyTotals): boolean {
    return pricedKinds.every((kind) => wholeNumber(offer[kind]) <= wholeNumber(totals[kind]))
  },

  /** Whether the values can be sent as far as the form alone can tell. */
  canBeSent(values: RedeemValues, showErrors: boolean): boolean {
    const problem = problemOf(values)
    if (problem && showErrors) messages.tell('Sorry', `${problem} [newline]`)
    return !problem
  },

  /** Whether it may be sent; the user is told why not. `showPriceAlert` also tells of an offer that is too dear. */
  isAllowed(
    { redeem_mode, userPoints = {}, offerPointPrice, password }: RedeemConditions,
    entered: RedeemValues,
    showPriceAlert = false,
    wrongCodeMessage = 'Invalid password, please try again. [newline]',
  ): boolean {
    if (redeem_mode !== 'award') {
      if (isAnyAbove(entered, userPoints)) return refuseAsTooDear()
      if (offerPointPrice && isAnyAbove(offerPointPrice, userPoints)) {
        return showPriceAlert ? refuseAsTooDear() : false
      }
    }
    if (password != null && String(password) === entered.password) return true
    messages.tell('Error', wrongCodeMessage)
    return false
  },
}

function isAnyAbove(amounts: LoyaltyTotals, totals: LoyaltyTotals): boolean {
  return pricedKinds.some((kind) => wholeNumber(amounts[kind]) > wholeNumber(totals[kind]))
}

function refuseAsTooDear(): false {
  messages.tell('Sorry', 'More Points are required to redeem this offer. [newline]')
  return false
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
