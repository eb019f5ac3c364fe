import { afterEach, expect, test, vi } from 'vitest'
import { PlatformInfo } from './platformInfo.ts'
import { settings } from './settings.ts'
import { state } from './state.ts'

const iPhone = 'Mozilla/5.0 (iPhone; CPU iPhone OS 11_0_1 like Mac OS X) Version/11.0 Mobile Safari/604.1'
const android = 'Mozilla/5.0 (Linux; Android 13) Chrome/110.0 Mobile Safari/537.36'
const desktop = 'Mozilla/5.0 (X11; Linux x86_64) Gecko/20100101'
const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko)'

function on(userAgent: string, device?: { platform: string; version: string }): PlatformInfo {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent)
  vi.stubGlobal('device', device)
  return new PlatformInfo()
}

afterEach(() => {
  document.documentElement.removeAttribute('style')
  document.documentElement.className = ''
  settings.SIM_browser = false
})

test('tells the browser family by the first mark', () => {
  for (const [userAgent, browser] of [
    ['Chrome/1 Safari/1 OPR/1', 'opera'],
    ['SamsungBrowser/1 Chrome/1 Safari/1', 'samsungbrowser'],
    ['iPhone FBAV/1 Safari/1', 'facebook'],
    ['iPhone CriOS/1 Safari/1', 'chrome'],
    ['iPhone FxiOS/1 Safari/1', 'firefox'],
    [iPhone, 'safari'],
    ['MSIE 9', 'ie'],
    [desktop, 'unknown'],
  ] as const) {
    expect(on(userAgent).getBrowser(), userAgent).toBe(browser)
  }
})

test('a browser is no native shell, whatever its device', () => {
  const info = on(desktop)
  info.markPage()
  expect([...document.documentElement.classList]).toEqual(['device-os-ios', 'app-pwa'])
  expect([info.getDeviceOS(), info.getDeviceOsVersion(), info.isNative(), info.isWebApp()]).toEqual([
    null,
    null,
    false,
    true,
  ])
  expect(on(iPhone).getDeviceOsVersion()).toBe('11.0.1')
  expect(on('(iPad; CPU OS 12_1 like Mac OS X)').getDeviceOsVersion('iOS')).toBe('12.1')
  expect(on(iPhone).getDeviceOsVersion('Android')).toBeNull()
  settings.SIM_browser = true
  expect(on(iPhone).isSimulator()).toBe(true)
})

test('the native shell counts when it agrees with the user agent', () => {
  settings.SIM_browser = true
  const info = on(iPhone, { platform: 'iOS', version: '11.0.1' })
  expect([info.isNative(), info.isNative('iOS'), info.isNative('Android')]).toEqual([true, true, false])
  expect([info.isSimulator(), info.isWebappInstalled(), info.isAppInstalled()]).toEqual([false, false, true])
  expect(info.getBrowser()).toBeNull()
  expect(on(android, { platform: 'iOS', version: '11' }).isNative()).toBe(false)
})

test('an iPad is told from the Mac that it gives itself out as', () => {
  expect(on(mac).getDeviceOS()).toBeNull()
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5)
  expect(on(mac, { platform: 'iOS', version: '17.5' }).isNative('iOS')).toBe(true)
})

test("a browser's own word on being installed wins over the page address", () => {
  history.replaceState(null, '', '?mode=standalone')
  expect(on(android).isWebappInstalled()).toBe(true)
  expect(on(android).isWebappInstalled('iOS')).toBe(false)
  Object.defineProperty(navigator, 'standalone', { value: false, configurable: true })
  expect(on(iPhone).isWebappInstalled()).toBe(false)
  Reflect.deleteProperty(navigator, 'standalone')
  history.replaceState(null, '', '?')
})

test('finds the space for status bar and home indicator', () => {
  const native = on(iPhone, { platform: 'iOS', version: '7.0' })
  expect(native.requiresSpaceForStatusBar()).toBe(20)
  document.documentElement.style.setProperty('--safe-area-top', ' 44px')
  expect(native.requiresSpaceForStatusBar()).toBe(44)
  vi.stubGlobal('_safeAreas', { top: 50, bottom: 0 })
  expect(native.requiresSpaceForStatusBar()).toBe(50)

  document.documentElement.style.setProperty('--safe-area-bottom', ' 0px')
  state.app_width = 375
  state.app_height = 812
  expect(native.requiresSpaceForSoftwareHomeButton()).toBe(0)
  state.app_height = 768
  expect(native.requiresSpaceForSoftwareHomeButton()).toBe(34)
  expect(on(desktop).requiresSpaceForSoftwareHomeButton()).toBe(0)
})
