import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { Panel, pageMask } from '../screen/index.ts'
import { loginAjax } from './ajax.ts'
import { UserSession, userSession } from './session.ts'
import { userProfile } from './userProfile.ts'

const PAST = '2001-01-01T00:00:00Z'
const FUTURE = '2101-01-01T00:00:00.000Z'
const expired = { userId: 42, userAccessToken: 'old', userAccessTokenExpiry: PAST, userRefreshToken: 'ref' }

/** Answers by the end of the address; what is not given here fails. */
let replies: Record<string, unknown>
let asked: { path: string; authorization: string | undefined; fields: Record<string, string> }[]

beforeEach(() => {
  localStorage.clear()
  userSession.clearSession()
  replies = {}
  asked = []
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => {
    const url = new URL(address)
    const path = url.pathname.replace('/services/', '')
    const authorization = (init.headers as Record<string, string>).Authorization
    const fields = Object.fromEntries((init.body as URLSearchParams | undefined) ?? url.searchParams)
    asked.push({ path, authorization, fields })
    const reply = replies[path]
    return reply === undefined
      ? Promise.reject(new Error())
      : Promise.resolve(new Response(JSON.stringify(reply)))
  })
})

const paths = () => asked.map(({ path }) => path)
const renewed = { success: true, userAccessToken: 'new', userAccessTokenExpiry: FUTURE }

test('the record outlives the page, keeps only what has a value, and goes with the logout', () => {
  calls.addLogoutButton = vi.fn()
  userSession.setSession({ userId: 42 })
  expect(userSession.isLoggedIn()).toBe(false)
  userSession.setSession({ ...expired, userAccessTokenExpiry: FUTURE, userRefreshToken: '' })
  expect(calls.addLogoutButton).toHaveBeenCalledOnce()
  expect(local.getItem('userSession')).toBe(
    `{"userId":42,"userAccessToken":"old","userAccessTokenExpiry":"${FUTURE}"}`,
  )
  const restarted = new UserSession()
  expect(restarted.getAuthString()).toBe(`VMFQAV:old:42:${state.device_uuid}`)
  expect(restarted.getUserAccessTokenExpiry()).toEqual(new Date(FUTURE))
  restarted.clearSession()
  expect(local.getItem('userSession')).toBeNull()
  // The other tab knows it too, and doesn't bring the session back.
  expect(userSession.getAuthString()).toBe('')
  userSession.change({ userAccessToken: 'new' })
  expect(userSession.isLoggedIn()).toBe(false)

  local.setItem('userSession', 'rubbish')
  expect(userSession.getUserId()).toBeNull()
})

test('a token is good up to and including its expiry', () => {
  vi.useFakeTimers({ now: new Date(FUTURE) })
  userSession.setSession({ ...expired, userAccessTokenExpiry: FUTURE })
  expect(userSession.isAccessTokenExpired()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(userSession.isAccessTokenExpired()).toBe(true)
  userSession.setSession({ ...expired, userAccessTokenExpiry: 'some day' })
  expect(userSession.isAccessTokenExpired()).toBe(false)
  vi.useRealTimers()
})

test.each([
  [{ success: true, userId: 42, userAccessToken: 'a' }, 'onLoginSuccess'],
  [{ success: false, error: 'invalid_login' }, 'onLoginFailure'],
  [{ success: false, error: 'else' }, 'onLoginError'],
  [{ success: true, userId: 42, userAccessToken: null }, 'onLoginError'],
  [null, 'onLoginError'],
  [undefined, 'onLoginError'],
])('a login answered by %j calls only %s', async (reply, outcome) => {
  vi.spyOn(userProfile, 'refresh').mockResolvedValue()
  replies['login/submitLogin.php'] = reply
  const called: string[] = []
  await userSession.doLogin(
    { username: 'ann', password: 'pw' },
    {
      onLoginSuccess: () => called.push('onLoginSuccess'),
      onLoginFailure: () => called.push('onLoginFailure'),
      onLoginError: () => called.push('onLoginError'),
    },
  )
  expect(called).toEqual([outcome])
  expect(userSession.isLoggedIn()).toBe(outcome === 'onLoginSuccess')
  expect(asked[0]?.fields).toMatchObject({
    username: 'ann',
    password: 'pw',
    externalLogin: '',
    deviceToken: 'false',
  })
})

test('a login without an answer ends, and so does its mask; a box that has opened meanwhile keeps its own', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    return new Promise((_resolve, reject) => signal?.addEventListener('abort', reject))
  })
  const onLoginError = vi.fn()
  void userSession.doLogin({ username: 'ann', password: 'x' }, { onLoginError })
  const box = new Panel({ floating: true, modal: true }).show()
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  expect(onLoginError).toHaveBeenCalledOnce()
  expect(pageMask.isVisible()).toBe(true)
  box.destroy()
  expect(pageMask.isVisible()).toBe(false)
})

test('all requests that find the token expired share one refresh and go out with the new token', async () => {
  userSession.setSession(expired)
  replies = {
    'login/refreshAccessToken.php': renewed,
    'a.php': { success: true },
    'b.php': { success: true },
  }
  const onSuccess = vi.fn()
  const ask = (path: string) => loginAjax.ajax({ url: `https://x.test/services/${path}`, onSuccess })
  await Promise.all([ask('a.php'), ask('b.php'), userSession.refreshAccessToken()])
  expect(paths()).toEqual(['login/refreshAccessToken.php', 'a.php', 'b.php'])
  expect(asked[1]?.authorization).toBe(`VMFQAV:new:42:${state.device_uuid}`)
  expect(onSuccess).toHaveBeenCalledTimes(2)
  expect(userSession.getUserRefreshToken()).toBe('ref')
})

test('a token that has just come is good, though a clock that is fast takes it for expired', async () => {
  userSession.setSession(expired)
  replies = {
    'login/refreshAccessToken.php': { ...renewed, userAccessTokenExpiry: PAST },
    'a.php': { success: true },
  }
  const onSuccess = vi.fn()
  await loginAjax.ajax({ url: 'https://x.test/services/a.php', onSuccess })
  expect(asked.at(-1)?.authorization).toBe(`VMFQAV:new:42:${state.device_uuid}`)
  expect(onSuccess).toHaveBeenCalledOnce()
})

test('a refresh that comes back after the logout changes nothing', async () => {
  userSession.setSession(expired)
  replies['login/refreshAccessToken.php'] = renewed
  const refresh = userSession.refreshAccessToken()
  userSession.clearSession()
  expect(await refresh).toBeNull()
  expect(local.getItem('userSession')).toBeNull()
})

test.each([
  ['nobody is logged in', {}, {}, [], [false], [undefined]],
  ['the refresh is refused', expired, {}, ['login/refreshAccessToken.php'], [false], [undefined]],
  [
    'the server refuses',
    { userId: 1, userAccessToken: 'marker' },
    { 'a.php': { success: false, error: 'invalid_auth' } },
    ['a.php'],
    [{ success: false, error: 'invalid_auth' }],
    [{ success: false, error: 'invalid_auth' }],
  ],
  ['no reply comes', { userId: 1, userAccessToken: 'marker' }, {}, ['a.php'], [false], [undefined]],
])('an authenticated request fails when %s', async (_, session, known, asked, complete, error) => {
  userSession.setSession(session)
  replies = known
  const onComplete = vi.fn()
  const onError = vi.fn()
  const onSuccess = vi.fn()
  await loginAjax.ajax({ url: 'https://x.test/services/a.php', onComplete, onError, onSuccess })
  expect(paths()).toEqual(asked)
  expect(onComplete.mock.calls).toEqual([complete])
  expect([onError.mock.calls[0]?.[0]]).toEqual(error)
  expect(onSuccess).not.toHaveBeenCalled()
  expect(userSession.isLoggedIn()).toBe('userId' in session)
})

test('the login of older versions is taken over once', () => {
  localStorage.setItem('user_id', '12')
  userSession.takeOlderLogin()
  expect(userSession.isLoggedIn()).toBe(false)
  localStorage.setItem('userLoggedIn', '1')
  userSession.takeOlderLogin()
  expect(userSession.getUserId()).toBe('12')
  userSession.clearSession()
  userSession.takeOlderLogin()
  expect(userSession.isLoggedIn()).toBe(false)
})
