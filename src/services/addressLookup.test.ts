import { expect, test, vi } from 'vitest'
import { addressSearch, type AddressResult, type LookupSearch } from './addressLookup.ts'

const { AddressLookup } = addressSearch

/** Components by their types; a pair has a long and a short name. */
function place(formatted_address: string, parts: Record<string, string | [string, string]>): AddressResult {
  const address_components = Object.entries(parts).map(([type, name]) => {
    const [long_name = '', short_name = ''] = typeof name === 'string' ? [name, name] : name
    return { long_name, short_name, types: ['political', type] }
  })
  return { formatted_address, address_components, geometry: { location: { lat: 1, lng: 2 } } }
}

/** Searches while the service gives these answers, one after the other; without one the connection is lost. */
async function search(what: LookupSearch, ...answers: object[]) {
  const fetch = vi.fn((_address: string) => {
    const answer = answers.shift()
    return answer ? Promise.resolve(Response.json(answer)) : Promise.reject(new Error('offline'))
  })
  vi.stubGlobal('fetch', fetch)
  const success = vi.fn()
  const error = vi.fn()
  const lookup = new AddressLookup({ success, error })
  await lookup.search(what)
  const queries = fetch.mock.calls.map(([address]) => new URL(address, 'http://host').searchParams)
  return { lookup, queries, found: success.mock.calls.length, problem: error.mock.calls[0]?.[0]?.message }
}

const nothing = { status: 'ZERO_RESULTS' }
const busy = { status: 'OVER_QUERY_LIMIT' }
const good = { status: 'OK', results: [place('Ely', {})] }
const noAnswer = 'Address search request could not be completed. Please try again later.'
test.each([
  [[good], 1, 1, undefined],
  [[busy, good], 2, 1, undefined],
  [[nothing, nothing], 2, 0, 'Address search returned no results.'],
  [[busy, busy], 2, 0, noAnswer],
  [[{}, { status: 'constructor' }], 2, 0, 'Address search failed. Please try again later.'],
  [[], 1, 0, noAnswer],
])('the answers %j', async (answers, asked, found, problem) => {
  const outcome = await search({ address: 'Ely' }, ...answers)
  expect([outcome.queries.length, outcome.found, outcome.problem]).toEqual([asked, found, problem])
})

test('an address comes before a position, and nothing is asked without either', async () => {
  const { queries } = await search({ address: 'Ely', lat: 1, lon: 2 }, good)
  expect([queries[0]?.get('address'), queries[0]?.get('latlng')]).toEqual(['Ely', null])
  expect((await search({ lat: 0, lon: -0.5 }, good)).queries[0]?.get('latlng')).toBe('0,-0.5')
  expect((await search({ address: '', lat: 1 })).queries).toEqual([])
})

test.each([
  ['1 High St, Ely CB7 4LA, UK', '1 High St, Ely, UK'],
  ['1 High St, CB7 4LA, UK', '1 High St, UK'],
  ['CB7 4LA, UK', ', UK'],
])('%s without its postcode', (address, expected) => {
  expect(new AddressLookup().getFormattedAddress(place(address, { postal_code: 'CB7 4LA' }))).toBe(expected)
})

const street = { route: 'High St', locality: 'Ely', postal_code: 'CB7 4LA' }
const uk: [string, string] = ['United Kingdom', 'GB']
const us: [string, string] = ['United States', 'US']
const payments: [string, AddressResult, object][] = [
  [
    'x',
    place('', { ...street, street_number: '1', premise: 'Mill' }),
    { address1: '1 Mill', address2: 'High St' },
  ],
  [
    'x',
    place('', { ...street, street_number: '1' }),
    { address1: '1 High St', address2: '', zip: 'CB7 4LA' },
  ],
  ['12B, High St', place('High St, Ely', street), { address1: '12b High St' }],
  ['High St Ely', place('High St, Ely', street), { address1: 'High St' }],
  [
    'x',
    place('', { postal_town: 'Ely', administrative_area_level_2: 'Ely', country: uk }),
    { state: '', country: 'GB' },
  ],
  [
    'x',
    place('', {
      administrative_area_level_1: ['New York', 'NY'],
      administrative_area_level_2: 'Kings County',
      country: us,
    }),
    { state: 'NY', city: undefined },
  ],
]
test.each(payments)('a payment address for "%s"', async (address, result, expected) => {
  const { lookup } = await search({ address }, { status: 'OK', results: [result] })
  expect(lookup.parseResult()).toMatchObject(expected)
})
