import { isRecord } from '../core/isRecord.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import type { PaymentAddress } from './types.ts'

/** What to look for: an address text, or else what lies at a position. */
export interface AddressQuery {
  address?: string | null | undefined
  lat?: string | number | null | undefined
  lon?: string | number | null | undefined
}

interface AddressComponent {
  long_name: string
  short_name: string
  types: string[]
}

/** A place that was found. */
export interface Place {
  address_components?: AddressComponent[]
  formatted_address?: string
  geometry?: { location?: { lat: number; lng: number } }
}

export interface LookupError {
  message: string
  code?: string
}

export interface LookupOptions {
  /** Starts at once. */
  search?: AddressQuery | false
  success?: (lookup: AddressLookup) => void
  error?: (error: LookupError) => void
  /** The longest wait for an answer in ms; 0 sets none. */
  timeout?: number
  /** Asks once more after an answer without a place. */
  retry?: boolean
}

const unanswered = 'Address search request could not be completed. Please try again later.'
const failed: LookupError = { message: 'Address search failed. Please try again later.' }

const nothingFound: LookupError = { message: 'Address search returned no results.' }

/** By the status of an answer. */
const errorsByStatus = new Map<unknown, LookupError>([
  ['ZERO_RESULTS', nothingFound],
  ['OVER_QUERY_LIMIT', { message: unanswered, code: 'OVER_QUERY_LIMIT' }],
])

/**
 * Turns an address text into places, or a position into addresses. `findAddress` waits for one search; a screen with many
 * keeps one lookup.
 */
export class AddressLookup {
  private readonly options: LookupOptions
  private places: Place[] = []
  private searchAddress: string | undefined
  /** Counts the searches: the answer to an earlier one is of no use any more. */
  private searches = 0

  constructor(options: LookupOptions = {}) {
    this.options = options
    if (options.search) this.search(options.search)
  }

  /** False when there is nothing to look for: no callback runs then. */
  search({ address, lat, lon }: AddressQuery): boolean {
    this.searchAddress = address || undefined
    const hasPosition = (lat ?? '') !== '' && (lon ?? '') !== ''
    if (!address && !hasPosition) return false
    void this.ask(address ? { address } : { latlng: `${lat},${lon}` })
    return true
  }

  searchByCoordinates({ lat, lon }: AddressQuery): void {
    this.search({ lat, lon })
  }

  /** The places found last, the best first. */
  getResults(): readonly Place[] | false {
    return this.places.length > 0 && this.places
  }

  getBestResult(): Place | undefined {
    return this.places[0]
  }

  getSearchAddress(): string | undefined {
    return this.searchAddress
  }

  /** One part of an address, such as its "postal_code". */
  getAddressComponent(
    place: Place | undefined,
    type: string,
    output: 'long_name' | 'short_name' = 'long_name',
  ): string | undefined {
    return place?.address_components?.find(({ types }) => types.includes(type))?.[output]
  }

  /** The address as one text, without its postcode. */
  getFormattedAddress(place: Place): string {
    const address = place.formatted_address ?? ''
    const postcode = this.getAddressComponent(place, 'postal_code')
    if (!postcode) return address
    const literal = postcode.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
    return address.replace(new RegExp(`(^\\s*|,*\\s)${literal}`, 'g'), '')
  }

  /** The best place as the address of a payment. */
  parseResult(): PaymentAddress {
    const best = this.getBestResult()
    const part = (type: string) => this.getAddressComponent(best, type)
    const code = (type: string) => this.getAddressComponent(best, type, 'short_name')
    const premise = part('premise')
    const route = part('route')
    const country = code('country')
    const city = part('locality') ?? part('postal_town')
    const region = code('administrative_area_level_1')
    const state = country === 'US' ? region : (code('administrative_area_level_2') ?? region)
    return {
      address1: [this.streetNumber(), premise ?? route].filter(Boolean).join(' '),
      address2: (premise && route) || '',
      city,
      state: state === city ? '' : state,
      country,
      zip: part('postal_code'),
    }
  }

  /** The house number, which the user may know better than the service. */
  private streetNumber(): string | undefined {
    const best = this.getBestResult()
    const known = this.getAddressComponent(best, 'street_number')
    if (known || !this.searchAddress || !best?.formatted_address) return known
    const [first = '', ...more] = this.searchAddress.split(' ')
    const typed = squeezed(first)
    return more.length > 0 && !squeezed(best.formatted_address).includes(typed) ? typed : undefined
  }

  private async ask(query: Record<string, string>): Promise<void> {
    const { success, error, timeout = 0, retry = true } = this.options
    const search = ++this.searches
    this.places = []
    const address = `${settings.serviceURL}geocodeApi.php`
    for (let chances = retry ? 2 : 1; chances > 0; chances--) {
      const reply = await request(address, { query: { ...query, appcode: settings.appcode }, timeout })
      if (search !== this.searches) return
      const answer = jsonOf(reply)
      if (answer === undefined) {
        error?.({ message: unanswered })
        return
      }
      const { status, results } = isRecord(answer) ? answer : {}
      if (status === 'OK') {
        this.places = Array.isArray(results) ? (results as Place[]) : []
        success?.(this)
        return
      }
      if (chances === 1) error?.(errorsByStatus.get(status) ?? failed)
    }
  }
}

/** What a search ended with. */
export type FoundAddress =
  { lookup: AddressLookup; error?: undefined } | { lookup?: undefined; error: LookupError }

/**
 * Waits for one search.
 *
 *     const { lookup, error } = await findAddress({ address: '3 Lock Cottages, HY4 2WL' }, { timeout: 3000 })
 */
export function findAddress(query: AddressQuery, options: { timeout?: number } = {}): Promise<FoundAddress> {
  return new Promise((resolve) => {
    const lookup = new addressLookups.AddressLookup({
      ...options,
      success: () => resolve({ lookup }),
      error: (error) => resolve({ error }),
    })
    if (!lookup.search(query)) resolve({ error: nothingFound })
  })
}

/** Where patches replace the lookup. */
export const addressLookups = { AddressLookup }

function squeezed(text: string): string {
  return text.replace(/[ ,]/g, '').toLowerCase()
}
