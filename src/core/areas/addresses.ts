/** What `addresses/` does for code that can't import it. */
export interface AddressesCalls {
  clearUserAddresses(): void
}
