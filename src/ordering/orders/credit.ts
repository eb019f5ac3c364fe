/** The credit that customers earn with their orders. */
export const loyaltyCredit = {
  takeaway_loyaltyTotal: 0,
  /** The kinds of payment that are accepted, as the cart last listed them. */
  array_cash_mode: {} as Record<string, boolean>,

  /** Takes the balance that the server has reported, while `state.addToLoyalty` is not false. */
  account_setLoyalty(_balance: number | string): void {},
}
