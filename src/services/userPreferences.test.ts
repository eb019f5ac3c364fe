import { beforeEach, expect, test } from 'vitest'
import { state } from '../core/state.ts'
import { geolocation } from './geolocation.ts'
import { userPreferences } from './userPreferences.ts'

beforeEach(() => localStorage.clear())

test.each([
  ['before the first request', null, true, false, false],
  ['while one runs', {}, true, true, false],
  ['from the device', { lat: 51.5, lon: -0.1 }, true, true, true],
  ['from the network address', { lat: 51.5, lon: -0.1 }, false, false, true],
  ['the place that stands in', { lat: 53.085, lon: -5.6167 }, true, false, false],
  ['switched off by the user', { lat: 0, lon: 0 }, true, true, false],
])('position %s', (_, position, isFromGps, isAllowed, isKnown) => {
  state.currentPosForDirectory = position
  geolocation.setIsPositionFromGps(isFromGps)
  expect(userPreferences.mayLocate()).toBe(isAllowed)
  expect(userPreferences.hasPosition()).toBe(isKnown)
})

test('the location counts as allowed until the user says no', () => {
  const answers = [undefined, false, true, undefined].map((choice) => {
    userPreferences.setLocation(choice)
    return userPreferences.wantsLocation()
  })
  expect(answers).toEqual([true, false, true, true])
  expect(localStorage).toHaveLength(0)
})
