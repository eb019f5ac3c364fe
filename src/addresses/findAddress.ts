import { addressSearch, type LookupError, type LookupSearch } from '../services/addressLookup.ts'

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
