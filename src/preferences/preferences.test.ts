import { beforeEach, expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { geolocation } from '../services/geolocation.ts'
import { appPermissions } from '../services/permissions.ts'
import { position } from '../services/position.ts'
import { userPreferences } from '../services/userPreferences.ts'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { alerts } from '../ui/alerts.ts'
import { preferences } from './preferences.ts'
import type { PreferencesWidget } from './preferencesWidget.ts'

const fetched = vi.fn<(address: string) => Promise<Response>>()
let widget: PreferencesWidget

beforeEach(async () => {
  await openTestApp([page('1')])
  vi.stubGlobal('fetch', fetched)
  fetched.mockReset().mockImplementation(() => Promise.resolve(Response.json({})))
  vi.spyOn(platformInfo, 'hasFeature_push').mockReturnValue(true)
  vi.spyOn(position, 'getLocation').mockImplementation((found) => found?.())
  state.device_token = 'token'
  state.currentPosForDirectory = { lat: 51.5, lon: -0.1 }
  geolocation.setIsPositionFromGps(true)
  preferences.open('Settings')
  widget = preferences.opened!
})

test('an answer of 0 changes nothing: the server also sends it for phones that it does not know', () => {
  widget.takeAnswer({ notificationOptOut: 3 })
  widget.takeAnswer({ notificationOptOut: 0 })
  expect([...widget.panel.el.querySelectorAll('input')].map(({ checked }) => checked)).toEqual([
    false,
    false,
    true,
  ])
})

test('a switch that could not be saved goes back and says so; a later one keeps what was saved', async () => {
  const tell = vi.spyOn(alerts, 'alertSorry').mockReturnValue(undefined as never)
  const switches = [...widget.panel.el.querySelectorAll('input')]
  const tap = async (at: number) => {
    switches[at]?.click()
    await vi.waitFor(() => expect(widget.loading.push).toBe(false))
    return switches.map(({ checked }) => checked)
  }
  widget.takeAnswer({})
  expect(await tap(0)).toEqual([false, true, true])
  fetched.mockRejectedValueOnce(new TypeError())
  expect(await tap(1)).toEqual([false, true, true])
  expect(tell).toHaveBeenCalledOnce()
})

test('a change after a failed question keeps what the server has', async () => {
  fetched.mockRejectedValue(new TypeError())
  preferences.open('Settings')
  const { panel, loading } = preferences.opened!
  await vi.waitFor(() => expect(loading.push).toBe(false))
  fetched.mockImplementation(() => Promise.resolve(Response.json({ notificationOptOut: 1 })))
  panel.el.querySelectorAll('input')[1]?.click()
  await vi.waitFor(() => expect(fetched.mock.lastCall?.[0]).toContain('a=update'))
  expect(fetched.mock.lastCall?.[0]).toContain('notificationOptOut=3')
})

test('an answer from before a change doesn’t take it back', async () => {
  let answerLate = (_reply: Response) => {}
  fetched.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
  const early = widget.askServer('get')
  widget.panel.el.querySelectorAll('input')[1]?.click()
  await vi.waitFor(() => expect(fetched.mock.lastCall?.[0]).toContain('a=update'))
  await vi.waitFor(() => expect(widget.loading.push).toBe(false))
  answerLate(Response.json({ notificationOptOut: 1 }))
  await early
  expect(widget.optOut).toBe(2)
})

test('settings on the bar go on from what was chosen in those that the gear opens', async () => {
  preferences.open('Preferences')
  const { panel, loading } = preferences.opened!
  await vi.waitFor(() => expect(loading.push).toBe(false))
  panel.el.querySelector('input')?.click()
  await vi.waitFor(() => expect(fetched.mock.lastCall?.[0]).toContain('notificationOptOut=1'))
  widget.onShow()
  widget.panel.el.querySelectorAll('input')[1]?.click()
  await vi.waitFor(() => expect(fetched.mock.lastCall?.[0]).toContain('notificationOptOut=3'))
})

test.each([
  [{ status: 'OK', results: [{ formatted_address: '1 High St' }] }, '1 High St', 0],
  [{ status: 'OK', results: [] }, undefined, 0],
  [{ status: 'ZERO_RESULTS' }, undefined, 0],
  [{ status: 'DENIED' }, undefined, 1],
])('the place of %j is shown as %s', async (reply, shown, alertCount) => {
  const tell = vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(undefined as never)
  fetched.mockImplementation(() => Promise.resolve(Response.json(reply)))
  widget.locate()
  await vi.waitFor(() => expect(widget.loading.location).toBe(false))
  const line = widget.panel.el.querySelector('.userLocationMessage:not(.x-hidden-display)')
  expect(line?.textContent ?? undefined).toBe(shown)
  expect(tell).toHaveBeenCalledTimes(alertCount)
})

test.each([
  [{ success: true, hasPermission_location: true, hasPermission_push: true }, true, 1, false],
  [{ success: true, hasPermission_location: false, hasPermission_push: false }, false, 0, false],
  [{ success: false }, false, 0, false],
])('back from the phone’s settings, %j is taken over', (result, isLocated, registrations, token) => {
  state.device_token = false
  calls.initPushNotifications = vi.fn()
  vi.spyOn(appPermissions, 'checkPermissions').mockImplementation((callback) => callback?.(result))
  userPreferences.setLocation(!isLocated)
  preferences.askPhone()
  expect(userPreferences.wantsLocation()).toBe(isLocated)
  expect(calls.initPushNotifications).toHaveBeenCalledTimes(registrations)
  expect(state.device_token).toBe(token)
})
