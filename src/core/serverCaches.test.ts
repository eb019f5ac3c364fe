import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { initTasks } from './initTasks.ts'
import { local } from './local.ts'
import { calls } from './calls.ts'
import { AppcodeCache, CrmIntegrationCache } from './serverCaches.ts'
import { settings } from './settings.ts'

const fetched = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()
const answer = (reply: unknown) => fetched.mockImplementation(() => Promise.resolve(Response.json(reply)))

beforeEach(() => {
  localStorage.clear()
  fetched.mockReset()
  vi.stubGlobal('fetch', fetched)
  vi.useFakeTimers()
  initTasks.isReady = true
  calls.watchForShake = vi.fn()
  calls.openOtherApp = vi.fn()
  settings.IS_PREVIEW_APP = true
})
afterEach(() => {
  vi.useRealTimers()
  initTasks.isReady = false
  delete calls.watchForShake
  delete calls.openOtherApp
  settings.IS_PREVIEW_APP = false
  settings.appcode = 'trelvosk'
})

test('a build that is no preview only watches for the exit gestures', async () => {
  settings.IS_PREVIEW_APP = false
  local.setItem('prechanger_appcode', 'own')
  await AppcodeCache.preload()
  await AppcodeCache.onAppActive({}, { appState: { previous: 'inactive' } })
  expect(calls.watchForShake).toHaveBeenCalledWith(10)
  expect(fetched).not.toHaveBeenCalled()
})

test('the preview starts with the cached app', async () => {
  answer({ appcode: 'cached' })
  await AppcodeCache.preload()
  expect({ ...localStorage }).toEqual({
    app_trelvosk_prechanger_appcode: 'trelvosk',
    app_cached_last_appcode: 'changer',
    app_cached_changer_cachedLogin: 'false',
    app_cached_appnew: 'cached',
    app_cached_previewApp_loginType: 'Preview',
  })
  expect(settings.appcode).toBe('cached')
  expect(calls.watchForShake).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  expect(calls.watchForShake).toHaveBeenCalledOnce()
})

test.each([{ appcode: 'NO_APPCODE' }, { appcode: false }, { appcode: '' }, null])(
  'the reply %j changes nothing',
  async (reply) => {
    answer(reply)
    await AppcodeCache.preload()
    expect(settings.appcode).toBe('trelvosk')
    expect(localStorage).toHaveLength(0)
  },
)

test('back in the foreground it switches to a newly cached app', async () => {
  answer({ appcode: 'cached' })
  settings.appcode = 'previewed'
  await AppcodeCache.onAppActive({}, { appState: { previous: 'launched' } })
  expect(fetched).not.toHaveBeenCalled()
  await AppcodeCache.onAppActive({}, { appState: { previous: 'inactive' } })
  expect(calls.openOtherApp).toHaveBeenCalledWith('trelvosk', {
    username: 'cached',
    password: '',
    appcode: 'cached',
    deviceid: null,
  })
})

test.each([
  [{ success: { linkData: { a: 1 } } }, { linkData: { a: 1 } }],
  [{ success: '{"linkData":{"a":1}}' }, { linkData: { a: 1 } }],
  [{ success: '{' }, false],
  [{}, false],
  [null, false],
])('the CRM data of %j', async (reply, data) => {
  answer(reply)
  const cache = new CrmIntegrationCache()
  void cache.load()
  expect(await cache.getData()).toEqual(data)
  expect(fetched).toHaveBeenCalledOnce()
  const [address, { body }] = fetched.mock.calls[0]!
  expect(address).toMatch(/\/services\/temporaryClientData\/fetchData\.php$/)
  expect(String(body)).toBe('prefix=tempClientData&suffix=crmIntegration')
})
