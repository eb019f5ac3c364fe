import { expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { Analytics } from './analytics.ts'
import { geolocation } from './geolocation.ts'
import { userApi } from './user.ts'
import { position } from './position.ts'

test('keeps the position, and after three retries in the whole run gives up', () => {
  vi.useFakeTimers()
  const tracked = vi.spyOn(Analytics, 'trackLocation').mockReturnValue(undefined)
  const reported = vi.spyOn(userApi, 'sendUserDeviceInfo').mockReturnValue(undefined)
  const asked = vi.spyOn(geolocation, 'getCurrentPosition').mockImplementation((onSuccess) => {
    expect(state.currentPosForDirectory).toEqual({})
    onSuccess?.({ coords: { latitude: 0, longitude: 0 } } as never)
  })
  const onSuccess = vi.fn()
  const onError = vi.fn()
  position.getLocation(onSuccess, onError)
  expect(onSuccess).toHaveBeenCalledOnce()
  expect([local.getItem('lat'), local.getItem('lon')]).toEqual(['0', '0'])
  expect(tracked).toHaveBeenCalledWith(0, 0)

  asked.mockReset().mockImplementation((_, fail) => fail?.({} as never))
  position.getLocation(onSuccess, onError)
  expect([local.getItem('lat'), local.getItem('lon')]).toEqual(['53.085', '-5.6167'])
  expect(state.currentPosForDirectory).toEqual(state.defaultLoc)
  vi.advanceTimersByTime(29_999)
  expect(onError).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(onError).toHaveBeenCalledOnce()
  expect(asked).toHaveBeenCalledTimes(4)
  position.getLocation(undefined, onError)
  expect(onError).toHaveBeenCalledTimes(2)
  expect(reported.mock.calls.map(([trigger]) => trigger)).toEqual([
    'getLocationSuccess',
    ...Array<string>(5).fill('getLocationError'),
  ])
  vi.useRealTimers()
})
