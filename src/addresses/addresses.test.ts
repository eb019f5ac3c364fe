import { expect, test } from 'vitest'
import { countries, CountryList } from './countries.ts'
import { correctedAddress } from './findAddress.ts'
import { postcodes } from './postcodes.ts'

test.each([
  ['m11ae', 'M1 1AE'],
  ['sw1a1aa', 'SW1A 1AA'],
  ['w1a   1aa', 'W1A 1AA'],
  ['EC1A 1BB', 'EC1A 1BB'],
  ['gir0aa', 'GIR 0AA'],
  ['bf1 3aq', 'BF1 3AQ'],
  ['bfpo  1234', 'BFPO 1234'],
  ['bfpo c/o12', 'BFPO c/o 12'],
  ['ascn1zz', 'ASCN 1ZZ'],
  ['ai-2640', 'AI-2640'],
])('the British postcode %s is written %s', (typed, normal) => {
  expect(postcodes.verifyPostcode(typed)).toBe(normal)
})

test.each(['', ' SW1A 1AA', 'SW1A 1AA\n', 'ab1 2cd', 'q1 1aa', '90210', 'bfpo 12345', 'AI 2640'])(
  '"%s" is no British postcode and stays as it is',
  (typed) => {
    expect(postcodes.verifyPostcode(typed)).toBe(typed)
    expect(postcodes.verifyPostcode.checkPostcodeGb(typed)).toBe(false)
  },
)

test('the two lists of countries differ as they should', () => {
  const checkout = Object.fromEntries(countries.map(({ value, title }) => [value, title]))
  const picker = new CountryList().getCountryMapping()
  expect([countries.length, Object.keys(picker).length]).toEqual([244, 245])
  expect(Object.keys(picker).slice(0, 3)).toEqual(['GB', 'US', 'AF'])
  expect(countries.map(({ title }) => title)).toEqual(countries.map(({ title }) => title).sort())
  expect([checkout.IM, checkout.CI, checkout.KR]).toEqual([
    'Isle of Man',
    "Cote D'ivoire",
    'Korea, Republic of',
  ])
  expect([picker.IM, picker.CI, picker.KR]).toEqual(['Isle Of Man', "Cote D'Ivoire", 'Korea'])
  expect([checkout.BL, picker.BL, picker.KP]).toEqual([undefined, 'Saint Barthelemy', undefined])
})

test.each([
  ['12A high st', '12a High Street', '12a High Street'],
  ['Lange Gasse 12', 'Lange Gasse', 'Lange Gasse 12'],
  ['12a High Street', '12 High Street', '12a High Street'],
  ['Lange Gasse 12 a', 'Lange Gasse 12', 'Lange Gasse 12 a'],
  ['Lange Gasse 12/4', 'Lange Gasse 12', 'Lange Gasse 12/4'],
  ['Flat 2, 14 High St', '14 High Street', 'Flat 2, 14 High St'],
  ['Rose Cottage', 'Mill Lane', 'Rose Cottage'],
  ['Am Markt 1 a', 'Am Markt 1', 'Am Markt 1 a'],
  ['شارع النيل ١٢', 'شارع النيل', 'شارع النيل ١٢'],
  ['High St', '', 'High St'],
])('of "%s", of which the service knows "%s", no house is lost', (address1, known, expected) => {
  const lookup = { parseResult: () => ({ address1: known, address2: '', city: 'Ely', state: '' }) }
  const own = { address1, address2: '', city: 'ely', state: 'Cambs', zip: 'CB7 4LA' }
  expect(correctedAddress(own, lookup as never)).toEqual({ ...own, address1: expected, city: 'Ely' })
})
