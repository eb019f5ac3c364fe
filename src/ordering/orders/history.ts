export const orderHistory = {
  /** Keeps the cart as one of the past orders. */
  saveOrderInLocal(): void {},
}
