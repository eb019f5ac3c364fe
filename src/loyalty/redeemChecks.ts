import { HtmlHelper } from './htmlHelper.ts'
import { pricedKinds, wholeNumber, type LoyaltyTotals } from './amounts.ts'
import type { RedeemConditions } from './loyaltyStore.ts'
import type { RedeemValues } from './wording.ts'

/** Checks a redemption or an award against what the tab and its user allow. */
export const SecurityHelper = {
  /** Whether it may be sent; the user is told why not. `showPriceAlert` also tells of an offer that is too dear. */
  ValidateConditions(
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
    HtmlHelper.Alert('Error', wrongCodeMessage)
    return false
  },
}

function isAnyAbove(amounts: LoyaltyTotals, totals: LoyaltyTotals): boolean {
  return pricedKinds.some((kind) => wholeNumber(amounts[kind]) > wholeNumber(totals[kind]))
}

function refuseAsTooDear(): false {
  HtmlHelper.Alert('Sorry', 'More Points are required to redeem this offer. [newline]')
  return false
}
