/** What the player's shared code knows of payment and addresses: variables, with their values before the start. */
export const paymentState = {
  account_address_list: undefined as unknown,
  json_Address: undefined as unknown,
}

/** What `payment/` does for code that can't import it. */
export interface PaymentCalls {
  loadUserAddresses(): void
  clearUserAddresses(): void
}
