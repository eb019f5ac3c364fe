import { own } from '../core/own.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { escapeRegExp } from '../core/tools/escapeRegExp.ts'

export interface LookupSearch {
  address?: string | undefined
  lat?: number | string | undefined
  lon?: number | string | undefined
}

interface AddressComponent {
  long_name: string
  short_name: string
  /** Such as "postal_code", "locality", "route". */
  types: string[]
}

/** One place that was found. */
export interface AddressResult {
  formatted_address: string
  address_components: AddressComponent[]
  geometry: { location: { lat: number; lng: number } }
}

/** An address as payments take it. */
interface FoundAddress {
  address1: string
  address2: string
  city: string | undefined
  state: string | undefined
  /** The ISO code. */
  country: string | undefined
  zip: string | undefined
}

export interface LookupError {
  message: string
  code?: string | undefined
}

interface LookupOptions {
  /** Starts at once. */
  search?: LookupSearch | false | undefined
  success?: ((lookup: AddressLookup) => void) | undefined
  error?: ((error: LookupError) => void) | undefined
  /** The longest wait for each request in ms; none by default. */
  timeout?: number | undefined
  /** Asks once more after an answer without an address; true unless given. */
  retry?: boolean | undefined
}

const requestFailure = 'Address search request could not be completed. Please try again later.'

/**
 * Finds places by an address, or addresses by a position.
 *
 *     const lookup = new addressSearch.AddressLookup({ success: show, error: ({ message }) => alerts.alert('', message) })
 *     await lookup.search({ address: 'HY4 2WR' })     // one of the two has run
 */
class AddressLookup {
  static ERROR__REQUEST_FAILURE = '_REQUEST_FAILURE'
  static ERROR_MESSAGE_GENERIC = 'Address search failed. Please try again later.'
  static _errorInfo: Record<string, LookupError> = {
    _REQUEST_FAILURE: { message: requestFailure },
    OVER_QUERY_LIMIT: { message: requestFailure, code: 'OVER_QUERY_LIMIT' },
    ZERO_RESULTS: { message: 'Address search returned no results.' },
  }

  readonly options: LookupOptions
  private results: AddressResult[] = []
  private searchAddress: string | undefined
  /** Only the last search is answered. */
  private searches = 0

  constructor(options: LookupOptions = {}) {
    this.options = options
    if (options.search) void this.search(options.search)
  }

  /** False when there is nothing to search for: nobody is told then. */
  search({ address, lat, lon }: LookupSearch): Promise<void> | false {
    this.searchAddress = address || undefined
    if (address) return this.request({ address })
    const hasPosition = lat != null && lat !== '' && lon != null && lon !== ''
    return hasPosition && this.request({ latlng: `${lat},${lon}` })
  }

  searchByCoordinates(position: LookupSearch): void {
    void this.search(position)
  }

  /** The places of the last answer, the best one first; false when there are none. */
  getResults(): AddressResult[] | false {
    return this.results.length > 0 && this.results
  }

  getBestResult(): AddressResult | undefined {
    return this.results[0]
  }

  getSearchAddress(): string | undefined {
    return this.searchAddress
  }

  getAddressComponent(
    result: AddressResult | undefined,
    type: string,
    output: 'long_name' | 'short_name' = 'long_name',
  ): string | undefined {
    return result?.address_components?.find(({ types }) => types.includes(type))?.[output]
  }

  /** The address in one line, without its postcode. */
  getFormattedAddress(result: AddressResult): string {
    const postcode = this.getAddressComponent(result, 'postal_code')
    const address = result.formatted_address
    if (!postcode) return address
    const literal = escapeRegExp(postcode)
    return address.replace(new RegExp(`^ *${literal}|,*\\s${literal}`, 'g'), '')
  }

  /** The best place as a payment address. */
  parseResult(): FoundAddress {
    const best = this.getBestResult()
    const long = (type: string) => this.getAddressComponent(best, type)
    const short = (type: string) => this.getAddressComponent(best, type, 'short_name')
    const premise = long('premise')
    const route = long('route')
    const city = long('locality') ?? long('postal_town')
    const country = short('country')
    const region = short('administrative_area_level_1')
    const state = country === 'US' ? region : (short('administrative_area_level_2') ?? region)
    return {
      address1: [long('street_number') ?? this.typedNumber(), premise ?? route].filter(Boolean).join(' '),
      address2: (premise && route) ?? '',
      city,
      state: state === city ? '' : state,
      country,
      zip: long('postal_code'),
    }
  }

  /** Services often know the street but not the house that the user began with. */
  private typedNumber(): string | undefined {
    const found = this.getBestResult()?.formatted_address
    const [first = '', ...rest] = (this.searchAddress ?? '').split(' ')
    const number = plain(first)
    return found && rest.length > 0 && !plain(found).includes(number) ? number : undefined
  }

  private async request(query: Record<string, string>): Promise<void> {
    const search = ++this.searches
    this.results = []
    const { success, error, retry = true } = this.options
    let answer = await this.ask(query)
    if (retry && answer && answer.status !== 'OK') answer = await this.ask(query)
    if (search !== this.searches) return
    if (answer?.status === 'OK') {
      this.results = answer.results ?? []
      success?.(this)
      return
    }
    const status = answer ? String(answer.status) : AddressLookup.ERROR__REQUEST_FAILURE
    error?.(own(AddressLookup._errorInfo, status) ?? { message: AddressLookup.ERROR_MESSAGE_GENERIC })
  }

  /** Undefined when the request failed. */
  private async ask(
    query: Record<string, string>,
  ): Promise<{ status?: unknown; results?: AddressResult[] } | undefined> {
    const reply = await request(`${settings.serviceURL}geocodeApi.php`, {
      query: { ...query, appcode: settings.appcode },
      timeout: this.options.timeout,
    })
    return reply.ended === 'answer' ? ((jsonOf(reply) as object | null | undefined) ?? {}) : undefined
  }
}

function plain(text: string): string {
  return text.replace(/[ ,]/g, '').toLowerCase()
}

/** Holds the class for its callers and for patches that replace it. */
export const addressSearch = { AddressLookup }
