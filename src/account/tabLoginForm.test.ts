import { beforeEach, expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { lock } from '../shell/lock.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { feature, openTestApp, page } from '../shell/testApp.fixture.ts'
import { leaveLockedCard } from './behindLogin.ts'
import { leaveForHome } from './tabLogin.ts'
import { openTabLogin } from './tabLoginForm.ts'

const sent: Record<string, string>[] = []
let reply: unknown

beforeEach(async () => {
  sent.length = 0
  vi.stubGlobal('fetch', (_: string, { body }: { body: URLSearchParams }) => {
    sent.push(Object.fromEntries(body))
    return reply === undefined ? Promise.reject(new Error()) : Promise.resolve(Response.json(reply))
  })
  // The form is opened by hand here. On a busy machine the look at the tab on show would close it before the answer.
  vi.spyOn(lock, 'askForTabLogin').mockReturnValue()
  await openTestApp([page('1'), page('2')])
})

const api = JSON.stringify({
  url: 'https://svc.test/login',
  params: {
    u: { type: 'field', value: 'user' },
    p: { type: 'field', value: 'pass' },
    e: { type: 'field', value: 'email' },
    a: { type: 'fixed', value: 'user' },
  },
})

function logIn(login_api: string, type = 'blobview') {
  openTabLogin(page('2', { login_api }), type)
  const fill = (name: string, value: string) =>
    Object.assign(document.querySelector(`.tabLogin [name=${name}]`) ?? {}, { value })
  fill('username', 'ann')
  fill('password', 'secret')
  document.querySelector<HTMLElement>('.tabLogin .x-button')?.click()
}
const error = () => document.querySelector('.tabLogin .loginErrorText')?.textContent

test.each([
  [api, { message: 'Unknown user' }, 'Login Error: Unknown user'],
  [api, { success: false, message: 'Wrong password' }, 'Login Error: Wrong password'],
  [api, {}, 'Login Error: Login could not be completed, please try again later.'],
  [api, undefined, 'Login could not be completed, please ensure you have a data connetion and try again.'],
  ['{', { success: true }, 'Login could not be completed, please try again later.'],
])('%s answered by %j stays, with "%s"', async (login_api, given, text) => {
  reply = given
  logIn(login_api)
  await vi.waitFor(() => expect(error()).toBe(text))
  expect(sent).toHaveLength(login_api === api ? 1 : 0)
  expect(local.getItem('login_user')).toBeNull()
})

test('an accepted login is kept for the requests of the tab, whose data is loaded', async () => {
  reply = { success: 0 }
  calls.getTrainingJSON = vi.fn()
  calls.getMRWFoodDiaryData = vi.fn()
  logIn(api, 'mrw_training')
  await vi.waitFor(() => expect(document.querySelector('.tabLogin')).toBeNull())
  expect(sent).toEqual([{ u: 'ann', p: 'secret', e: 'email', a: 'user' }])
  expect(local.getItem('login_user')).toBe('ann')
  expect(protectedStore.getItem('login_password')).toBe('secret')
  expect(calls.getTrainingJSON).toHaveBeenCalledWith(1)
  expect(calls.getMRWFoodDiaryData).toHaveBeenCalledWith(1)
})

test.each<[expected: string, home: Partial<Tab>, other: Partial<Tab>]>([
  ['home', {}, {}],
  ['other', { login_api: '{}' }, {}],
  ['home', { login_api: '{}' }, { login_api: '{}' }],
])('on the tab bar the way out of a tab leads to %s: home %j, another %j', async (expected, home, other) => {
  const tabs = [page('home', home), page('diary', { login_api: '{}' }), page('other', other)]
  const panel = await openTestApp(tabs)
  panel.setActiveItem(1)
  leaveForHome()
  expect(panel.activeItem).toBe(panel.items[tabs.findIndex(({ tab_id }) => tab_id === expected)])
})

test('a locked tab does not stay open because all others have logins of their own', async () => {
  const panel = await openTestApp([page('diary', { login_api: '{}' }), page('members', { tab_locked: '1' })])
  // A message leads to it while the introduction is up.
  Object.assign(state, { hasIntroLogin: true, introLogin: { addCallback: () => {} } })
  panel.setActiveItem(1)
  Object.assign(state, { hasIntroLogin: false, introLogin: false })
  expect(panel.activeItem).toBe(panel.items[1])
  leaveLockedCard()
  expect(panel.activeItem).toBe(panel.items[0])
})

test.each<[expected: string, home: Partial<Tab>, other: Partial<Tab>]>([
  ['home', {}, {}],
  ['preferences', { login_api: '{}' }, {}],
  ['the menu', { login_api: '{}' }, { login_api: '{}' }],
  ['the menu', { tab_locked: '1' }, { name: 'webview' }],
])(
  'in side navigation the way out of a tab leads to %s: home %j, another %j',
  async (expected, home, other) => {
    const pages = [page('preferences', other), page('home', { name: 'index', ...home })]
    const index = feature.tabTypes?.page ?? {}
    await openTestApp([page('more', { pages })], { navigation: 'side', features: [{ tabTypes: { index } }] })
    state.openedTab = false
    const menu = vi.spyOn(sideMenu, 'showSideMenu').mockReturnValue()
    leaveForHome()
    const opened = state.openedTab as Tab | false
    expect(opened ? opened.tab_id : menu.mock.calls.length > 0 && 'the menu').toBe(expected)
  },
)
