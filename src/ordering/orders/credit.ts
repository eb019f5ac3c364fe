import { whenFree } from '../../core/blocked.ts'
import { followStore } from '../../core/followStore.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { inCents, timesHundred } from '../../core/prices.ts'
import { messageBox } from '../../screen/messageBox.ts'
import { Analytics } from '../../services/analytics.ts'
import { cart } from '../cart/cart.ts'

const storeKey = 'takeaway_loyaltyTotalx100'

/** The credit that customers earn with their orders. */
export const loyaltyCredit = {
  takeaway_loyaltyTotal: 0,
  /** The kinds of payment that are accepted, as the cart last listed them. */
  array_cash_mode: {} as Record<string, boolean>,

  /** Takes the balance that the server has reported, while `state.addToLoyalty` is not false. */
  account_setLoyalty(balance: number | string): void {
    if (state.addToLoyalty === false) return
    const amount = Number(balance)
    loyaltyCredit.takeaway_loyaltyTotal = inCents(amount)
    local.keep(storeKey, timesHundred(amount))
    Analytics.takeawayLoyaltyEarned(amount)
    state.addToLoyalty = false
    limitRedeemed(Math.max(0, loyaltyCredit.takeaway_loyaltyTotal))
  },

  /** The balance that is stored; 0 when there is none. */
  account_getLoyalty(): number {
    return (Number(local.getItem(storeKey)) || 0) / 100
  },

  /** Asks whether the order shall be paid from the credit, as far as that goes. */
  redeem(): void {
    // After a restart only the store knows the balance.
    loyaltyCredit.takeaway_loyaltyTotal = inCents(loyaltyCredit.account_getLoyalty())
    messageBox.confirm(
      'Redeem loyalty',
      'Apply loyalty discount to order?',
      (answer) => loyaltyCredit.redeemLoyalty(answer),
      { cls: 'cart_select_order_type' },
    )
  },

  redeemLoyalty(answer: string): void {
    state.redeem_discount_value = answer === 'yes' ? loyaltyCredit.takeaway_loyaltyTotal : 0
    cart.changed()
  },
}

/** What another window has spent can't pay for this one's order, too. */
export function followSpentCredit(): void {
  const limit = () => whenFree(() => limitRedeemed(Math.max(0, loyaltyCredit.account_getLoyalty())))
  followStore((key) => key === local.storageKey(storeKey), limit)
}

/** Takes credit off the order that was spent elsewhere meanwhile, or whose owner has logged out. */
function limitRedeemed(balance: number): void {
  if (!(state.redeem_discount_value > balance)) return
  state.redeem_discount_value = balance
  cart.changed()
}
