import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { browser, type BrowserOpenOptions } from '../services/browser.ts'
import { externalLogins } from './externalLogin.ts'
import { facebookLogin } from './facebook.ts'

let sent: { url: URL; form: Record<string, string> }[]
let answer: unknown

beforeEach(() => {
  localStorage.clear()
  sent = []
  vi.stubGlobal('fetch', (url: string, { body }: RequestInit) => {
    sent.push({ url: new URL(url), form: Object.fromEntries(new URLSearchParams(body as URLSearchParams)) })
    return Promise.resolve(new Response(JSON.stringify(answer)))
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  platformInfo.debug_setNativeOs('')
  platformInfo.debug_setDeviceOs('')
})

const success = `${settings.facebookLoginSuccessURL}?code=C1#_`

test.each([
  {
    name: 'reports its end twice',
    pages: ['https://elsewhere.example/', success, success],
    answer: { success: true, user_id: 42, user: { name: 'Ann' } },
    result: { userId: 42, userDetails: { name: 'Ann' } },
    requests: 1,
  },
  {
    name: 'is refused',
    pages: [success],
    answer: { success: 'true', user_id: 42 },
    result: { failure: true },
    requests: 1,
  },
  {
    name: 'ends without a code',
    pages: [settings.facebookLoginSuccessURL],
    answer: {},
    result: { failure: true },
    requests: 0,
  },
  {
    name: 'is closed early',
    pages: [`https://elsewhere.example/?next=${success}`],
    answer: {},
    result: undefined,
    requests: 0,
  },
])('a Facebook login that $name', async ({ pages, answer: reply, result, requests }) => {
  platformInfo.debug_setNativeOs(platformInfo.ANDROID)
  platformInfo.debug_setDeviceOs(platformInfo.ANDROID)
  answer = reply
  let opened: BrowserOpenOptions = {}
  vi.spyOn(browser, 'open').mockImplementation((options) => void (opened = options ?? {}))
  const results: unknown[] = []
  const done = (given: unknown) => results.push(given)
  facebookLogin.facebook.login({ success_callback: done, fail_callback: done })
  for (const page of pages) opened.onLocationChange?.(page)
  await vi.waitFor(() => expect(results).toEqual(result ? [result] : []))
  expect(sent).toHaveLength(requests)
  if (requests) expect(sent[0]?.url.searchParams.get('code')).toBe('C1')
})

test("Facebook knows the app by the id in the business's details", () => {
  platformInfo.debug_setNativeOs(platformInfo.ANDROID)
  local.setItem('about', '{"app_fb_id":"77"}')
  facebookLogin.facebook.init()
  expect(facebookLogin.facebook.appId).toBe('77')
})

test('a browser offers no Facebook login without proof', () => {
  const fail_callback = vi.fn()
  facebookLogin.facebook.login({ success_callback: vi.fn(), fail_callback })
  expect(fail_callback).toHaveBeenCalledWith({ failure: true })
})

test('Apple tells name and address once, the server gets them each time', async () => {
  let reply: object = {
    user: 'apple-1',
    email: 'ann@x.test',
    fullName: { givenName: 'Ann', familyName: 'Lee' },
    identityToken: 'T',
  }
  const signin = (_options: unknown, callback: (given: object) => void) => callback(reply)
  vi.stubGlobal('plugins', { signInWithApple: { signin } })
  const signIn = () =>
    new Promise((resolve) => externalLogins.loginWithApple.login({ externalLoginCallback: resolve }))

  answer = { success: true, userId: 42, userSessionToken: 'x' }
  expect(await signIn()).toEqual({ success: true, userId: 42, userSessionToken: 'x' })
  reply = { user: 'apple-1', email: '', fullName: { givenName: '', familyName: '' }, identityToken: 'T' }
  answer = { success: false }
  expect(await signIn()).toEqual({
    success: false,
    errorMessage: 'Could not complete the login at this time, please try again later.',
  })
  const known = { email: 'ann@x.test', firstname: 'Ann', lastname: 'Lee', 'authData[identityToken]': 'T' }
  expect(sent.map(({ form }) => form)).toMatchObject([
    { ...known, isRegistration: 'true', type: 'apple_sign_in', externalId: 'apple-1' },
    { ...known, isRegistration: 'false' },
  ])
  expect(local.getItem('loginWithApple-email')).toBe('ann@x.test')
})
