import { beforeEach, expect, test, vi } from 'vitest'
import { device, deviceId, startDevice } from './device.ts'
import { local } from './local.ts'
import { platformInfo } from './platformInfo.ts'
import { defaultHeaders, request } from './request.ts'
import { settings } from './settings.ts'
import { state } from './state.ts'

beforeEach(() => {
  localStorage.clear()
  Object.assign(state, { device_uuid: 'dev', device_token: false, app_ready: false })
  platformInfo.nativeOs = null
  delete defaultHeaders['cache-control']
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
  // Older versions have stored it without a namespace.
  local.removeItem('deviceToken')
  localStorage.setItem('deviceToken', 'phone-1')
  device.global_setDeviceUUID()
  expect(state.device_token).toBe(false)
  expect(local.getItem('deviceToken')).toBeNull()
})

test('what names a new phone waits for its id, and nothing else does; the next start has it at once', async () => {
  const sent: unknown[] = []
  vi.stubGlobal(
    'fetch',
    (address: string, { headers, body }: { headers: object; body?: URLSearchParams }) => {
      sent.push([address, String(body), headers])
      return Promise.resolve(new Response())
    },
  )
  vi.stubGlobal('plugins', {})
  startDevice()
  const order = { order: { client: [{ id: deviceId() }] } }
  const asked = request('https://a.test/order', {
    form: order,
    headers: { Authorization: `7:${deviceId()}` },
  })
  await request('https://a.test/menu', { form: { id: 'dev' } })
  expect(sent).toEqual([['https://a.test/menu', 'id=dev', {}]])
  vi.stubGlobal('device', { uuid: 'phone-1' })
  document.dispatchEvent(new Event('deviceready'))
  await asked
  const body = String(new URLSearchParams({ 'order[client][0][id]': 'phone-1' }))
  expect(sent[1]).toEqual(['https://a.test/order', body, { Authorization: '7:phone-1' }])

  vi.stubGlobal('device', undefined)
  Object.assign(state, { device_uuid: 'dev', app_ready: false })
  expect(deviceId()).toBe('phone-1')
})
