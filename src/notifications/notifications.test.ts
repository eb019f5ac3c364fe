import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onPhone, phone, type LocalNotificationsPlugin, type Phone } from '../bridge/phone.ts'
import { isBlocked } from '../core/blocked.ts'
import { calls } from '../core/calls.ts'
import { initTasks } from '../core/initTasks.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { TextField } from '../screen/fields.ts'
import { Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { userApi } from '../services/user.ts'
import { navigate } from '../shell/navigate.ts'
import { alerts } from '../ui/alerts.ts'
import type { NotificationDetails } from './actions.ts'
import { launchAndNotificationHandler } from './launches.ts'
import { LocalNotification } from './localNotification.ts'
import { pushNotification } from './pushNotification.ts'

vi.mock('../bridge/phone.ts', { spy: true })

const opened = vi.fn()
const reported = vi.fn()
const alert = vi.fn<typeof alerts.alert>()

beforeEach(() => {
  localStorage.clear()
  initTasks.isReady = true
  opened.mockClear()
  reported.mockClear()
  alert.mockReset().mockReturnValue(null)
  vi.spyOn(alerts, 'alert').mockImplementation(alert)
  vi.spyOn(navigate, 'changeToTab').mockImplementation((tab) => void opened(tab))
  vi.spyOn(Analytics, 'trackEvent').mockImplementation(reported)
  calls.goMessageCentre = () => opened('messages')
})

afterEach(() => {
  delete calls.goMessageCentre
  delete calls.isMessageCentreVisible
})

function payload(details: NotificationDetails) {
  return { velm: { notification_details: { notification_message: 'Half price', ...details } } }
}

function acknowledge() {
  for (const [, , callback] of alert.mock.calls) callback?.()
}

function usePhone(plugins: Phone['plugins'], os = 'iOS') {
  vi.spyOn(platformInfo, 'isNative').mockImplementation((asked) => !asked || asked === os)
  vi.mocked(phone).mockReturnValue({ plugins })
}

test.each<[NotificationDetails['actions'], unknown[]]>([
  [{ openTab: { tab_id: '12' } }, ['12']],
  [{ unknown: {}, displayHtml: {}, openTab: { tab_id: 3 } }, [3]],
  [{ openTab: { tab_id: '0' } }, ['messages']],
  [{ openTab: null }, ['messages']],
  [{ displayHtml: { content: '' } }, ['messages']],
  [{ displayHtml: {} }, []],
  [null, ['messages']],
])('a push with the actions %j opens %j', (actions, expected) => {
  pushNotification.received(false, payload({ actions }))
  expect(alert).toHaveBeenCalledWith('Notification', 'Half price', expect.anything())
  expect(opened).not.toHaveBeenCalled()
  acknowledge()
  expect(opened.mock.calls.flat()).toEqual(expected)
})

test('somebody who fills in a form can stay there', async () => {
  const form = new Panel({ fullscreen: true, items: [new TextField({ name: 'guest' })] })
  form.show()
  pushNotification.received(false, payload({}))
  const buttons = await vi.waitFor(() => {
    const found = [...document.querySelectorAll<HTMLElement>('.x-messagebox button')]
    expect(found.map(({ textContent }) => textContent?.trim())).toEqual(['Cancel', 'OK'])
    return found
  })
  buttons[0]?.click()
  expect(opened).not.toHaveBeenCalled()
  form.destroy()

  const list = new Panel({ fullscreen: true, dockedItems: [new TextField({ name: 'words', dock: 'top' })] })
  list.show()
  pushNotification.received(false, payload({}))
  expect(alert).toHaveBeenCalledOnce()
  list.destroy()
})

test('a push about a tab that was added since the start finds it, before anything else is begun', async () => {
  const changeToTab = vi.spyOn(navigate, 'changeToTab').mockReturnValueOnce(false)
  let arrive = () => {}
  calls.getJsonTabInfo = (_isLocal, done) => void (arrive = done)
  pushNotification.received(false, payload({ actions: { openTab: { tab_id: 12 } } }))
  acknowledge()
  expect(isBlocked()).toBe(true)
  arrive()
  await vi.waitFor(() => expect(changeToTab).toHaveBeenCalledTimes(2))
  delete calls.getJsonTabInfo
})

test('a push that has started the app waits until it stands, and is reported as the launch', () => {
  initTasks.isReady = false
  const extras = { aps: { extras: payload({ push_action_id: 77 }) } }
  pushNotification.receivePush({ additionalData: { coldstart: true, extras } })
  expect(alert).not.toHaveBeenCalled()
  initTasks.isReady = true
  initTasks.run()
  expect(alert).toHaveBeenCalledOnce()
  expect(reported.mock.calls).toEqual([
    [
      {
        category: 'App',
        action: 'Launch',
        label: 'Push Notification',
        associated_id: 77,
        data: { notification: 'Half price' },
      },
    ],
    [{ category: 'Push Notification', action: 'View', associated_id: 77 }],
  ])
})

test('nothing comes over the open message centre, nor of what is no notification of the builder', () => {
  calls.isMessageCentreVisible = () => true
  pushNotification.received(false, payload({}))
  for (const extras of [undefined, 'text', {}, { velm: {} }, { aps: null }]) {
    pushNotification.receivePush({ additionalData: { extras } })
  }
  expect(alert).not.toHaveBeenCalled()
  expect(reported).toHaveBeenCalledOnce()
})

test.each([
  [{ success: true, token: 'theirs' }, 'theirs'],
  [{ success: 1 }, 'phone'],
  [{ success: false, token: 'theirs' }, 'earlier'],
  [null, 'earlier'],
])('the push service answers %j: the token is "%s"', async (answer, token) => {
  const tell = vi.spyOn(userApi, 'sendUserDeviceInfo').mockReturnValue(undefined)
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(answer)))
  local.setItem('deviceToken', 'earlier')
  await pushNotification.registerWithPushProvider('phone')
  expect(local.getItem('deviceToken')).toBe(token)
  if (token !== 'earlier') expect(state.device_token).toBe(token)
  expect(tell.mock.calls).toEqual(token === 'earlier' ? [] : [['setDeviceToken']])
})

const place = (id: number, more: object = {}) => ({
  id,
  message: 'Near',
  trigger: 'arriving',
  locations: { circle: [{ lat: 1, lng: 2, circleRadius: 200 }, { lat: 8 }] },
  ...payload({ notification_region_id: 9, actions: { openTab: { tab_id: 5 } } }),
  ...more,
})

function placePlugin() {
  return { cancelAll: vi.fn(), schedule: vi.fn(), startMonitoringNotifications: vi.fn() }
}

test('the phone watches the places of the list, without a connection those of the last one', async () => {
  const plugin = placePlugin()
  usePhone({ localNotifications: plugin })
  vi.spyOn(console, 'warn').mockReturnValue()
  const document = {
    notifications: [place(12), place(13, { locations: null }), place(14, { trigger: 'leaving' })],
  }
  state.app_ready = true
  // The first list is here before the plugins.
  let getReady = () => {}
  vi.mocked(onPhone)
    .mockImplementationOnce((_, listener) => (getReady = () => listener(new Event('deviceready'))))
    .mockImplementation((_, listener) => listener(new Event('deviceready')))
  const answer = vi.fn<() => Promise<Response>>()
  vi.stubGlobal('fetch', answer)
  const notifications = new LocalNotification()

  answer
    .mockResolvedValueOnce(Response.json(document))
    .mockResolvedValueOnce(Response.json({ success: false }))
  for (const start of ['online', 'a refusal', 'offline']) {
    answer.mockRejectedValue(new Error('offline'))
    await notifications.refresh()
    if (start === 'online') {
      expect(plugin.schedule).not.toHaveBeenCalled()
      getReady()
    }
  }
  const trigger = { type: 'location', center: [1, 2], radius: 200, single: false }
  const watched = [
    {
      id: 12,
      title: '',
      text: 'Near',
      trigger: { ...trigger, notifyOnEntry: true, notifyOnExit: false },
      foreground: false,
    },
    {
      id: 14,
      title: '',
      text: 'Near',
      trigger: { ...trigger, notifyOnEntry: false, notifyOnExit: true },
      foreground: false,
    },
  ]
  expect(plugin.schedule.mock.calls).toEqual([[watched], [watched]])
  expect(plugin.cancelAll).toHaveBeenCalledTimes(2)

  usePhone({ localNotifications: plugin }, 'Android')
  await notifications.refresh()
  expect(plugin.startMonitoringNotifications).toHaveBeenCalledWith(document)
  expect(plugin.schedule).toHaveBeenCalledTimes(2)
})

test('a notification of a place and the tap on it are one message; one that the list lacks says nothing', () => {
  vi.useFakeTimers()
  const plugin: LocalNotificationsPlugin = { ...placePlugin(), launchDetails: { id: '12' } }
  usePhone({ localNotifications: plugin })
  local.setItem('locationNotifications', JSON.stringify({ notifications: [place(12)] }))
  new LocalNotification().listen()
  expect(reported).toHaveBeenCalledWith(expect.objectContaining({ label: 'Geofence', associated_id: 9 }))

  plugin.onTrigger?.({ id: '12' })
  vi.advanceTimersByTime(300)
  plugin.onClick?.({ id: 12 })
  plugin.onClick?.({ id: 99 })
  expect(alert).toHaveBeenCalledOnce()
  acknowledge()
  expect(opened.mock.calls).toEqual([[5]])
  vi.advanceTimersByTime(600)
  plugin.onTrigger?.({ id: 12 })
  expect(alert).toHaveBeenCalledTimes(2)

  local.setItem('locationNotifications', '{"notifications":')
  vi.advanceTimersByTime(600)
  plugin.onTrigger?.({ id: 12 })
  expect(alert).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('the shell can hand in what has started the app', () => {
  launchAndNotificationHandler.handleAction({ action_type: 'standard' })
  launchAndNotificationHandler.handleAction({
    action_type: 'geofence_notification',
    is_launch: true,
    payload: place(1),
  })
  launchAndNotificationHandler.handleAction({ action_type: 'other' })
  expect(
    reported.mock.calls.map(
      ([event]: { label?: string; action?: string }[]) => event?.label ?? event?.action,
    ),
  ).toEqual(['Standard', 'Geofence', 'View'])
})
