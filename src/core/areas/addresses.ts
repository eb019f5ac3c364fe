/** What `addresses/` does for code that can't import it. */
export interface AddressesCalls {
  loadUserAddresses(): void
  clearUserAddresses(): void
}
