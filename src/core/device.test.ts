import { beforeEach, expect, test, vi } from 'vitest'
import { device, startDevice } from './device.ts'
import { local } from './local.ts'
import { platformInfo } from './platformInfo.ts'
import { defaultHeaders } from './request.ts'
import { settings } from './settings.ts'
import { state } from './state.ts'

beforeEach(() => {
  localStorage.clear()
  Object.assign(state, { device_uuid: 'dev', device_token: false, app_ready: false })
  platformInfo.nativeOs = null
})

test('every browser gets an id of its own, the same for all apps', () => {
  startDevice()
  const id = state.device_uuid
  expect(id).toMatch(/^[0-9a-f]{32}$/)
  settings.appcode = 'other'
  startDevice()
  expect(state.device_uuid).toBe(id)
  settings.appcode = 'trelvosk'
  localStorage.clear()
  startDevice()
  expect(state.device_uuid).not.toBe(id)
  expect(defaultHeaders).toEqual({})
})

test('the simulator stays "dev"', () => {
  settings.SIM_browser = true
  startDevice()
  settings.SIM_browser = false
  expect(state.device_uuid).toBe('dev')
})

test('the phone gives its id when it is ready, and iOS never answers from a cache', () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('iPhone')
  vi.stubGlobal('plugins', {})
  startDevice()
  expect(state).toMatchObject({ device_uuid: 'dev', app_ready: false })
  vi.stubGlobal('device', { platform: 'iOS', uuid: 'phone-1' })
  local.setItem('deviceToken', 'push-1')
  document.dispatchEvent(new Event('deviceready'))
  expect(state).toMatchObject({ device_uuid: 'phone-1', device_token: 'push-1', app_ready: true })
  expect(defaultHeaders).toEqual({ 'cache-control': 'no-cache' })

  state.device_token = false
  local.setItem('deviceToken', 'phone-1')
  device.global_setDeviceUUID()
  expect(state.device_token).toBe(false)
  expect(local.getItem('deviceToken')).toBeNull()
})
