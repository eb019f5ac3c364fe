import { expect, it, vi } from 'vitest'
import { texts } from '../screen/texts.ts'
import { globalLocalisations } from './globalLocalisations.ts'
import { LocaliseText, localiseText, type TextOptions } from './localiseText.ts'

const table = {
  'alert|button|ok': { 'en-us': 'okay', 'en-gb': '' },
  'button|ok': { 'en-gb': 'right' },
  'nav|button|about': { 'en-us': 'about us', custom: 'our story' },
  postcode: { 'en-gb': 'post code' },
  item: { 'en-us': '{count} item for {who}', 'en-us_plural': '{count} items' },
  friend: { 'en-us': { male: 'his', female: 'her' } },
}

it.each<[string, string, TextOptions, string]>([
  // The longest key with a text wins; an empty text is none.
  ['US', 'alert|button|ok', {}, 'okay'],
  ['GB', 'alert|button|ok', {}, 'right'],
  ['GB', 'tab|label|Collection Point', {}, 'Collection Point'],
  ['US', 'ok', { context: 'alert', type: 'button' }, 'okay'],
  ['US', 'constructor', {}, 'constructor'],
  // The server's table adds to the built-in texts.
  ['US', 'user-address|label|postcode', { case: 'title' }, 'Zip Code'],
  ['GB', 'user-address|label|postcode', { case: 'title' }, 'Post Code'],
  ['GB', 'nav|button|about', { case: 'sentence' }, 'Our story'],
  ['US', 'item', { content: { count: '$&', who: '<b>' }, escape: 'html' }, '$&amp; item for &lt;b&gt;'],
  ['US', 'item', { plural: true, content: { count: 2 } }, '2 items'],
  ['US', 'friend', { plural: true, gender: 'female' }, 'her'],
  ['US', 'friend', { gender: 'other' }, 'friend'],
])('in %s, "%s" with %j is "%s"', (country, key, options, expected) => {
  const service = new LocaliseText()
  service.setLanguageStrings(table)
  service.setCountry(country)
  expect(service.getText(key, options)).toBe(expected)
})

it.each([
  [() => Response.json({ success: true, languageStrings: table }), 'okay'],
  [() => Response.json({ success: true }), 'ok'],
  [() => Response.json({ success: false, languageStrings: table }), 'ok'],
  [() => new Response('<html>', { status: 500 }), 'ok'],
  [() => Promise.reject(new TypeError('no network')), 'ok'],
])('ends the wait for the texts after any reply', async (reply, expected) => {
  vi.stubGlobal('fetch', reply)
  const service = new LocaliseText()
  service.fetchData()
  expect(service.isReady()).toBe(false)
  await vi.waitFor(() => expect(service.isReady()).toBe(true))
  expect(service.getText('alert|button|ok')).toBe(expected)
})

it('gives the pickers the texts of the country, whichever reply comes first', () => {
  globalLocalisations.start()
  localiseText.setLanguageStrings({ done: { 'en-us': 'all set', 'en-gb': 'ready' } })
  expect(texts.pickerDone).toBe('All Set')
  localiseText.setCountry('gb')
  expect(texts.pickerDone).toBe('Ready')
  expect(() => localiseText.setCountry(undefined)).toThrow()
  expect(localiseText.getCountry()).toBe('GB')
})
