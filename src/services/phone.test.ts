import { beforeEach, expect, test, vi } from 'vitest'
import { phone, type SocialSharingPlugin } from '../bridge/phone.ts'
import { leave } from '../core/leave.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { alerts } from '../ui/alerts.ts'
import { adverts } from './adverts.ts'
import { browser } from './browser.ts'
import { geolocation } from './geolocation.ts'
import { appPermissions } from './permissions.ts'
import { dialled, phoneCalls } from './phoneCalls.ts'
import { share, shareNames, webSharing } from './share.ts'
import { userPreferences } from './userPreferences.ts'

vi.mock('../bridge/phone.ts', { spy: true })

beforeEach(() => {
  state.app_ready = true
  localStorage.clear()
  state.json_AboutInfo = { native_share_url: 'https://a.test/?x=1&y=2' }
})

function position(device: Partial<Geolocation> | undefined, reply?: unknown) {
  vi.stubGlobal('navigator', { userAgent: '', geolocation: device })
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(reply)))
  return new Promise((resolve) => geolocation.getCurrentPosition(resolve, resolve))
}

test('the position comes from the device, else from the network address, unless the user refuses', async () => {
  const refuses: Partial<Geolocation> = { getCurrentPosition: (_, error) => error?.({} as never) }
  const fix = { coords: { latitude: 1, longitude: 2 }, timestamp: 3 }
  expect(await position({ getCurrentPosition: (success) => success(fix as never) })).toBe(fix)
  expect(geolocation.getIsPositionFromGps()).toBe(true)
  expect(await position(refuses, { location: { latitude: 0, longitude: 5, accuracy: 20 } })).toMatchObject({
    coords: { latitude: 0, longitude: 5, accuracy: 20, speed: null },
  })
  expect(geolocation.getIsPositionFromGps()).toBe(false)
  const failed = { code: 2, message: 'Location services unavailable on this device' }
  expect(await position(undefined, { location: {} })).toEqual(failed)
  expect(await position(undefined, null)).toEqual(failed)
  expect(await position(undefined, { location: { latitude: '', longitude: '' } })).toEqual(failed)
  vi.spyOn(userPreferences, 'wantsLocation').mockReturnValueOnce(false)
  expect(await position(refuses)).toMatchObject({ coords: { latitude: 0, longitude: 0 } })
})

test('a service that stays silent knows no position', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', { userAgent: '' })
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    return new Promise((_, reject) => signal?.addEventListener('abort', reject))
  })
  const failed = vi.fn()
  geolocation.getCurrentPosition(undefined, failed)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(failed).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('permissions come from the shell, and fail without one', () => {
  const callback = vi.fn()
  appPermissions.openSettings(callback)
  vi.spyOn(platformInfo, 'isNative').mockReturnValue(true)
  const plugin = {
    checkPermissions: (answer: (result: object) => void) => answer({ hasPermission_push: false }),
  }
  vi.mocked(phone).mockReturnValue({ plugins: { appPermissions: { ...plugin, openSettings: vi.fn() } } })
  appPermissions.checkPermissions(callback)
  expect(callback.mock.calls).toEqual([[{ success: false }], [{ hasPermission_push: false, success: true }]])
})

test('the advert state comes back after it was closed', () => {
  adverts.open({ position: 'top' })
  expect(adverts.current).toEqual({ position: 'none' })
  vi.spyOn(platformInfo, 'isNative').mockReturnValue(true)
  adverts.open({ position: 'top' })
  adverts.close()
  adverts.open({ reopen: true })
  expect(adverts.current).toMatchObject({ position: 'top', action: 'open' })
})

test.each([
  ['iOS', 'sms:&body=Fish %26 Chips%0A50%25 off'],
  ['Android', 'sms:?body=Fish %26 Chips%0A50%25 off'],
])('share addresses on %s', (os, sms) => {
  vi.spyOn(platformInfo, 'getDeviceOS').mockReturnValue(os)
  const open = vi.spyOn(browser, 'open').mockReturnValue(undefined)
  const sharing = webSharing.socialSharing
  expect(sharing.smsAddress({ shareMessage: 'Fish & Chips\n50% off' })).toBe(sms)
  expect(sharing.emailAddress({ shareMessage: 'Hi' })).toBe('mailto:?body=Hi')
  expect(sharing.emailAddress({ shareMessage: 'Hi', shareTitle: 'A+B' })).toBe(
    'mailto:?subject=A%2BB&body=Hi',
  )
  shareNames.shareOnTwitter('Hi')
  expect(open.mock.calls[0]?.[0].url).toMatch(/\/intent\/tweet\?url=https:\/\/a\.test\/\?x=1%26y=2&text=Hi$/)
})

test('without a share sheet the browser shows a dialog, also where the business has no address to share', () => {
  state.json_AboutInfo = { native_share_url: false }
  shareNames.launchSocialPopup('Hi')
  const dialog = shareNames.dialog
  const entries = [...(dialog?.el.querySelectorAll('a, button') ?? [])]
  expect(entries.map((one) => one.textContent?.trim())).toEqual([
    'Twitter',
    'Facebook',
    'SMS',
    'Email',
    'Cancel',
  ])
  expect(entries[2]?.getAttribute('href')).toBe('sms:?body=Hi')
  ;(entries[4] as HTMLElement).click()
  expect(dialog?.destroyed).toBe(true)
})

test.each([
  ['+44 (0)1632 960142', '+44 1632 960142'],
  ['0044-(0)1632', '0044-1632'],
  ['+39 (0)6 6982', '+39 (0)6 6982'],
  ['00 378 (0)549 8823', '00 378 (0)549 8823'],
  ['(01632) 960142', '(01632) 960142'],
  [441632960142, '441632960142'],
])('%s is dialled as %s', (number, expected) => {
  const go = vi.spyOn(leave, 'go').mockReturnValue()
  phoneCalls.dial(dialled(number))
  expect(go).toHaveBeenCalledWith(`tel:${expected}`)
})

test('a failed share in the shell is told, a cancelled one is not', () => {
  vi.spyOn(platformInfo, 'isNative').mockReturnValue(true)
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const plugin = { shareViaTwitter: vi.fn(), shareViaSMS: vi.fn() }
  vi.mocked(phone).mockReturnValue({
    device: { platform: 'Android' },
    plugins: { socialSharing: plugin as unknown as SocialSharingPlugin },
  })
  share.socialShare.shareViaTwitter({ shareMessage: 'Hi' })
  const fail = plugin.shareViaTwitter.mock.calls[0]?.[4] as (message: string) => void
  fail('cancelled')
  expect(alert).not.toHaveBeenCalled()
  fail('not installed')
  expect(alert).toHaveBeenCalledWith('Unable to share', expect.stringContaining('the Twitter app'))
  share.socialShare.shareViaSMS({ shareMessage: 'Hi', shareLink: 'www.b.test' })
  share.socialShare.shareViaSMS({ shareMessage: 'Hi', shareLink: '' })
  expect(plugin.shareViaSMS.mock.calls).toEqual([
    ['Hi http://www.b.test', null],
    ['Hi https://a.test/?x=1&y=2', null],
  ])
})
