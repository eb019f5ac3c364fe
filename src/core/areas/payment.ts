/** What `payment/` does for code that can't import it. */
export interface PaymentCalls {
  loadUserAddresses(): void
  clearUserAddresses(): void
}
