import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { position } from '../services/position.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { alerts } from '../ui/alerts.ts'
import { AddressPicker } from './addressPicker.ts'

const tap = (text: string) =>
  [...document.querySelectorAll('button')].findLast((one) => one.textContent.trim() === text)?.click()

test('an address that is changed after a look at the map is shown at its new place', async () => {
  await startTestApp([])
  state.app_height = 700
  const place = { lat: 53.96, lng: -1.08 }
  const answer = () => ({ status: 'OK', results: [{ geometry: { location: place } }] })
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(answer())))
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const callback = vi.fn()
  // Nobody could type the name that this one lacks.
  const data = { line1: '4 Mill Lane', city: 'Harrowby', country_code: 'GB' }
  const located = vi.spyOn(position, 'getLocation').mockReturnValue()
  new AddressPicker({ data, callback }).show()
  tap('Use My Location')
  tap('Next')
  // The phone only now says where it is, while the typed address is looked up.
  located.mock.lastCall?.[0]?.()
  await vi.waitFor(() => expect(document.querySelector('.map_circle')).toBeTruthy(), 10_000)
  // As the phone's back key does. What was typed stays.
  document.querySelector('.address_picker')?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  Object.assign(place, { lat: 51.5 })
  Object.assign(document.querySelector('[name="city"]') ?? {}, { value: 'Lockton' })
  tap('Next')
  await vi.waitFor(() => {
    tap('Save')
    expect(callback).toHaveBeenCalledWith(expect.objectContaining({ city: 'Lockton', lat: 51.5 }))
  })
  expect(told).not.toHaveBeenCalled()
})
