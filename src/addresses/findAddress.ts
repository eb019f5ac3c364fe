import { addressSearch, type LookupError, type LookupSearch } from '../services/addressLookup.ts'
import type { PaymentAddress } from './types.ts'

export type AddressLookup = InstanceType<typeof addressSearch.AddressLookup>

/** What a search ended with. */
type FoundAddress = { lookup: AddressLookup; error?: undefined } | { lookup?: undefined; error: LookupError }

/**
 * Waits for one search for an address, or for what lies at a position.
 *
 *     const { lookup, error } = await findAddress({ address: '3 Lock Cottages, HY4 2WL' }, { timeout: 3000 })
 */
export function findAddress(query: LookupSearch, options: { timeout?: number } = {}): Promise<FoundAddress> {
  return new Promise((resolve) => {
    const lookup = new addressSearch.AddressLookup({
      ...options,
      success: (found) => resolve({ lookup: found }),
      error: (error) => resolve({ error }),
    })
    if (!lookup.search(query)) resolve({ error: { message: 'Address search returned no results.' } })
  })
}

/** The address as the service knows it, with what its owner knows better. */
export function correctedAddress(own: PaymentAddress, lookup: AddressLookup): PaymentAddress {
  const found = Object.entries(lookup.parseResult()).filter(([, value]) => value)
  const address: PaymentAddress = { ...own, ...Object.fromEntries(found) }
  // Often it knows the street, but not the house: "Lange Gasse" for "Lange Gasse 12 a", "Mill Lane" for "Rose Cottage".
  const known = wordsOf(address.address1)
  const isKnown = (word: string) =>
    known.some((one) => one === word || (!/\p{N}|^.$/u.test(word) && one.startsWith(word)))
  const knowsHouse = wordsOf(own.address1).every(isKnown)
  const { address1, address2 } = knowsHouse ? address : own
  return { ...address, address1, address2: own.address2 || address2, zip: own.zip || address.zip }
}

function wordsOf(line: string | null | undefined): string[] {
  return String(line ?? '')
    .toLowerCase()
    .split(/[ ,]+/)
}
