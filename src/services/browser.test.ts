import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../bridge/phone.ts'
import { leave } from '../core/leave.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { simulatorWarning } from './simulator.ts'
import { state } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
import { browser, type BrowserOpenOptions } from './browser.ts'
import { feature } from './browserNames.ts'
import { childbrowser } from './childBrowser.ts'
import { pageAddress } from './pageAddress.ts'
import { userSession } from './session.ts'
import { externalLinks } from './webPages.ts'

vi.mock('../bridge/phone.ts', { spy: true })

const plugin = {
  showWebPage: vi.fn(),
  close: vi.fn(),
  onClose: () => {},
  onLocationChange: (_: string) => {},
}
let ways: string[]

beforeEach(() => {
  localStorage.clear()
  // Off the page, the frames of these made-up addresses load nothing.
  vi.spyOn(Panel.prototype, 'show').mockReturnThis()
  vi.clearAllMocks()
  Object.assign(calls, feature.calls, { openSoundFile: undefined, showPlayer: undefined })
  Object.assign(browser, { isOpen: false, mode: null, childBrowser: null })
  state.app_ready = true
  ways = []
  vi.spyOn(leave, 'open').mockImplementation((url) => void ways.push(url))
  vi.spyOn(leave, 'go').mockImplementation((url) => void ways.push(`instead: ${url}`))
})

function runOn(os: 'iOS' | 'Android' | null, where: 'shell' | 'web'): void {
  vi.spyOn(platformInfo, 'getDeviceOS').mockReturnValue(os)
  vi.spyOn(platformInfo, 'getNativeOS').mockReturnValue(where === 'shell' ? os : null)
  if (where === 'shell') vi.mocked(phone).mockReturnValue({ plugins: { childBrowser: plugin } })
}

function frame(): HTMLIFrameElement | null | undefined {
  return childbrowser.overlay_panel?.el.querySelector('iframe')
}

test('closing before anything was open only resets', () => {
  browser.close()
  expect(browser).toMatchObject({ isOpen: false, mode: null })
})

test('the shell shows an overlay with a location bar and tells who the user is', () => {
  runOn('iOS', 'shell')
  userSession.setSession({ userId: 42, userAccessToken: 'token' })
  local.setItem('lat', 51.5)
  local.setItem('lon', -0.1)
  browser.open({ url: 'a.test/a b?allHeaderVars=1', mode: 'none', open_animation: 'slide_right' })
  expect(plugin.showWebPage).toHaveBeenCalledWith(
    'http://a.test/a%20b?allHeaderVars=1',
    expect.objectContaining({
      mode: '_overlay',
      open_animation: 'none',
      showLocationBar: true,
      headers: { 'X-APP-USER-ID': '42', 'X-APP-DEVICE-UUID': 'dev', 'X-APP-DEVICE-LOCATION': '51.5,-0.1' },
    }),
  )
  // Half a position that is the default one is none.
  local.setItem('lon', state.defaultLoc.lon)
  expect(pageAddress.appHeaders()).not.toHaveProperty('X-APP-DEVICE-LOCATION')
})

test.each([
  ['https://maps.player.example/maps?saddr=1,2', false],
  ['https://www.facebook.com/sharer.php?u=a', false],
  ['https://m.youtube.com/watch', false],
  ['http://notyoutube.com/?a=youtube.com', true],
])('the site of others learns nothing of the user: %s is told %s', (url, isTold) => {
  runOn('iOS', 'shell')
  browser.open({ url })
  expect(plugin.showWebPage).toHaveBeenCalledWith(
    url,
    expect.objectContaining({ headers: isTold ? { 'X-APP-DEVICE-UUID': 'dev' } : {} }),
  )
})

test.each(['shell', 'web'] as const)('in the %s a page ends with its hooks, in order', (where) => {
  runOn('Android', where)
  const told: string[] = []
  const onLocationChange = (url: string) => told.push(url)
  const report = (url: string) =>
    where === 'shell' ? plugin.onLocationChange(url) : childbrowser._onLocationChange(url)
  plugin.close.mockImplementation(() => plugin.onClose())
  browser.open({
    url: 'https://pay.test',
    mode: '_overlay',
    onLocationChange,
    onClose: () => {
      report('after the end')
      told.push('closed')
    },
  })
  browser.closeCallback = () => told.push('then')
  report('https://pay.test/1')
  browser.close()
  expect(told).toEqual(['https://pay.test/1', 'closed', 'then'])
  expect(browser).toMatchObject({ isOpen: false, mode: null })
  expect(frame()).toBeUndefined()
})

test('a page hears of its own end alone, however late the shell tells of the one before', () => {
  runOn('iOS', 'shell')
  plugin.close.mockReset()
  const [first, second] = [vi.fn(), vi.fn()]
  browser.open({ url: 'https://a.test', onClose: first })
  browser.close()
  browser.open({ url: 'https://b.test', onClose: second })
  plugin.onClose()
  expect([first.mock.calls.length, second.mock.calls.length, browser.isOpen]).toEqual([1, 0, true])
  plugin.onClose()
  expect([first.mock.calls.length, second.mock.calls.length, browser.isOpen]).toEqual([1, 1, false])
})

test('a page without a bar can be left when it does not come, and has none again once it is there', () => {
  vi.useFakeTimers()
  runOn(null, 'web')
  browser.open({ url: 'https://pay.test/', mode: '_overlay', tabbar_height: 0 })
  const bar = childbrowser.overlay_panel?.el.querySelector('.webapp_overlay_webview_toolbar')
  const isHidden = () => bar?.classList.contains('x-hidden-display')
  const seen = [isHidden()]
  vi.advanceTimersByTime(6000)
  seen.push(isHidden())
  window.dispatchEvent(new MessageEvent('message', { data: { url: 'https://pay.test/' } }))
  seen.push(isHidden())
  expect(seen).toEqual([true, false, true])
  browser.close()
  vi.useRealTimers()
})

test('a page that opens while another closes, or over it, stays and can be closed', () => {
  runOn(null, 'web')
  const onClose = vi.fn()
  const second: BrowserOpenOptions = { url: 'https://b.test/', mode: '_overlay', onClose }
  browser.open({ url: 'https://a.test/', mode: '_overlay', onClose: () => browser.open(second) })
  browser.close()
  expect(frame()?.src).toBe('https://b.test/')
  const covered = childbrowser.overlay_panel
  browser.open({ ...second, url: 'https://c.test/' })
  expect(onClose).not.toHaveBeenCalled()
  expect(covered?.destroyed).toBe(true)
  browser.close()
  expect(frame()).toBeUndefined()
  expect(onClose).toHaveBeenCalledOnce()
})

test.each<[BrowserOpenOptions, string[]]>([
  [{ url: 'HTTPS://a.test', external_page_prompt: false }, ['HTTPS://a.test']],
  [{ url: ' https://a.test\n', external_page_prompt: false }, ['https://a.test']],
  [{ url: 'sms:?body=see menu.pdf', external_page_prompt: false }, ['sms:?body=see%20menu.pdf']],
  [{ url: 'tel:01904 123', external_page_prompt: false }, ['tel:01904%20123']],
  [{ url: 'whatsapp://send?text=Menu.pdf', external_page_prompt: false }, ['whatsapp://send?text=Menu.pdf']],
  [{ url: 'https://a.test', mode: '_replace' }, ['instead: https://a.test']],
  [{ url: 'https://a.test', mode: '_inline' }, []],
  [{ external_page_prompt: false }, []],
])('in a browser %j leads to %j', (options, expected) => {
  runOn('Android', 'web')
  browser.open(options)
  expect(ways).toEqual(expected)
  expect(browser.isOpen).toBe(true)
})

test('who leaves for a page outside can come back without a reload, also when nothing was asked', () => {
  runOn('Android', 'web')
  const allowReturn = vi.spyOn(externalLinks, 'allowReturn')
  browser.open({ url: 'https://a.test', external_page_prompt: false })
  expect(allowReturn).toHaveBeenCalledOnce()
})

test.each([
  ['Android', 'shell', 'http://a.test/a.MP3', 'openSoundFile'],
  ['iOS', 'shell', 'http://a.test/a.mp3', 'showPlayer'],
  ['iOS', 'web', 'http://a.test/a.mp3', 'showPlayer'],
] as const)('on %s (%s) %s goes to %s', (os, where, url, player) => {
  runOn(os, where)
  const play = vi.fn()
  calls[player] = play
  expect(browser.open({ url })).toBe(true)
  expect(play).toHaveBeenCalledWith(player === 'openSoundFile' ? { url } : url)
  expect(browser.isOpen).toBe(false)
  expect(plugin.showWebPage).not.toHaveBeenCalled()
})

test('a shell without a browser says so and ends the page', () => {
  runOn('iOS', 'shell')
  vi.mocked(phone).mockReturnValue({ plugins: {} })
  vi.spyOn(console, 'warn').mockReturnValue()
  const warning = vi.spyOn(simulatorWarning, 'show')
  const onClose = vi.fn()
  browser.open({ url: 'https://a.test', onClose, origin: 1 })
  expect(warning).toHaveBeenCalledWith({ origin: 1 })
  expect(onClose).toHaveBeenCalledOnce()
  expect(browser.isOpen).toBe(false)
})

test.each([
  ['https://a.test/?allHeaderVars=1&x=2', 'https://a.test/?x=2&appUserEmail=a%2Bb@c.test&appDeviceUuid=dev&'],
  ['https://a.test/?allHeaderVars=', 'https://a.test/?allHeaderVars='],
  ['https://a.test/?appDeviceUuid=[appDeviceUuid]#/me', 'https://a.test/?appDeviceUuid=dev&#/me'],
  ['https://a.test/#/me?appDeviceUuid=[appDeviceUuid]', 'https://a.test/#/me?appDeviceUuid=dev&'],
  [
    'https://a.test/?appUserEmail=[appUserEmail]&appUserId=[appUserId]&appDeviceUuid=mine',
    'https://a.test/?appUserEmail=a%2Bb@c.test&appUserId=[appUserId]&appDeviceUuid=mine&',
  ],
  ['https://a.test/?appUserEmail=[appUserEmail]#top', 'https://a.test/?appUserEmail=a%2Bb@c.test&#top'],
])('%s is filled in', (url, expected) => {
  local.setItem('user_email', 'a+b@c.test')
  expect(pageAddress.appHeaders({ url })).toBe(expected)
})

const pdf = `${settings.pdfViewerURL}?url=https%3A%2F%2Fa.test%2Fa.PDF&appcode=${settings.appcode}`
test.each([
  ['Android', 'shell', 'https://a.test/a.PDF', pdf],
  ['iOS', 'web', 'https://a.test/a.PDF', pdf],
  ['iOS', 'shell', 'https://a.test/a.PDF', undefined],
  ['Android', 'web', 'https://a.test/a.pdf?x=1', undefined],
  [
    'Android',
    'web',
    'https://a.test/a.docx',
    `${settings.documentViewerURL}?url=https%3A%2F%2Fa.test%2Fa.docx&embedded=true`,
  ],
  ['iOS', 'web', 'https://a.test/a.docx', undefined],
  ['Android', 'web', 'https://a.ps', undefined],
  ['Android', 'web', 'https://a.PDF', pdf.replace('a.test%2F', '')],
] as const)('on %s (%s) the document %s opens as %s', (os, where, url, viewer) => {
  runOn(os, where)
  expect(pageAddress.refactorUrl(url)).toBe(viewer ?? url)
})

test('what a frame cannot show is known before', () => {
  runOn('iOS', 'web')
  vi.spyOn(platformInfo, 'isWebappInstalled').mockReturnValue(true)
  const osVersion = vi.spyOn(platformInfo, 'getDeviceOsVersion').mockReturnValue('10.3')
  expect(pageAddress.canDisplayInApp('https://a.test')).toBe(false)
  osVersion.mockReturnValue('16.4')
  expect(pageAddress.canDisplayInApp('https://a.test')).toBe(true)
  vi.stubGlobal('location', { protocol: 'https:' })
  expect(pageAddress.canDisplayInApp('http://a.test')).toBe(false)
})
