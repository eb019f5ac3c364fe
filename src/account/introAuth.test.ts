import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { initTasks } from '../core/initTasks.ts'
import { local } from '../core/local.ts'
import type { IntroAuthOptions } from '../core/areas/account.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel, TabPanel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { intro } from './introAuth.ts'
import { login } from './loginWidget.ts'

const lockedTab = { tab_id: '7', name: 'blobview', label: 'Members', tab_locked: '1' } as Tab

beforeEach(() => {
  vi.useFakeTimers()
  // Without it, every movement ends at once.
  Element.prototype.animate = undefined as never
  document.body.replaceChildren()
  localStorage.clear()
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('{}')))
  userSession.clearSession()
  state.json_AboutInfo = { intro_auth_content: [{ id: '1', content: '<h1>Hello</h1>' }, { id: '2' }] }
  state.main_locked = false
  state.mainApp = undefined
  state.introLogin = false
  state.hasIntroLogin = false
  state.app.tabs = {}
  initTasks.isReady = true
})

const open = (options: IntroAuthOptions) => {
  const introAuth = new intro.IntroAuth(options)
  introAuth.init()
  return introAuth
}
/** What the pages on show offer to tap. */
const buttons = () => [...document.querySelectorAll('button')].map((button) => button.textContent.trim())
const tap = (label: string) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent.trim() === label)?.click()

describe('the introduction', () => {
  it('ends with a button that keeps it from coming again', () => {
    const closed = vi.fn()
    const options = { appLock: true, showDisclaimer: true, disclaimerContent: 'Mind the step' }
    open({ ...options, callbacks: [closed] })
    expect(state.hasIntroLogin).toBe(true)
    tap('Next')
    tap('Next')
    expect(document.body.textContent).toContain('Mind the step')
    expect(closed).not.toHaveBeenCalled()
    tap('Get Started')
    expect(closed).toHaveBeenCalledOnce()
    expect(state.hasIntroLogin).toBe(false)
    expect(local.getItem('disclaimer_accepted')).toBe('true')

    // A disclaimer alone doesn't bring it back, and who waits for its end goes on.
    open({ ...options, callbacks: [closed] })
    expect(state.hasIntroLogin).toBe(false)
    expect(closed).toHaveBeenCalledTimes(2)
  })

  it('stays known as long as the one that its callback has opened', () => {
    const second = new intro.IntroAuth({ lockedTab })
    const first = open({ appLock: true })
    first.addCallback(() => first.addCallback(() => second.init()))
    first.close()
    expect(state.introLogin).toBe(second)
    expect(state.hasIntroLogin).toBe(true)
  })
})

const byPassword = ['Login', 'Create An Account', 'Forgotten Your Password?']
test.each([
  ['1', false, byPassword],
  ['2', false, []],
  ['4', true, []],
  ['3', true, [...byPassword, 'Login With Facebook']],
  ['x', true, []],
  [undefined, true, byPassword],
])('lock level %s, on a phone: %s, offers %j', (tab_locked, isPhone, offered) => {
  platformInfo.debug_setNativeOs(isPhone ? platformInfo.ANDROID : '')
  platformInfo.debug_setDeviceOs(isPhone ? platformInfo.ANDROID : '')
  state.json_AboutInfo = {}
  open({ lockedTab: { ...lockedTab, tab_locked }, appLock: true })
  expect(buttons()).toEqual(offered)
})

test('a tab may hide the registration, and an app with a customer system offers that', () => {
  state.json_AboutInfo = { crm_integrations: [{}] }
  open({ lockedTab: { ...lockedTab, registration_hidden: '1' }, appLock: true })
  expect(buttons()).toEqual(['Login', 'Forgotten Your Password?', 'Login With CRM'])
})

test('a login uncovers the locked panel and tells it', () => {
  const lockedTabPanel = new Panel({ hidden: true })
  const unlocked = vi.fn()
  lockedTabPanel.on('unlock', unlocked)
  const { loginWidget } = open({ lockedTab, lockedTabPanel })
  if (loginWidget) loginWidget.facebookAnswered({ userId: 42 })
  expect(userSession.isLoggedIn()).toBe(true)
  expect(unlocked).toHaveBeenCalledOnce()
  expect(lockedTabPanel.isVisible()).toBe(true)
  expect(state.hasIntroLogin).toBe(false)
})

test('the login to a locked app brings back no page that was open before the logout', () => {
  const old = new Panel({ hidden: true })
  state.overlay_View = old
  const { loginWidget } = open({ lockedTab, appLock: true })
  if (loginWidget) loginWidget.facebookAnswered({ userId: 42 })
  expect(old.isVisible()).toBe(false)
  state.overlay_View = undefined
})

test('there is one logout entry, and only in an app with a login', () => {
  userSession.setSession({ userId: 42, userAccessToken: 'a' })
  const mainApp = new TabPanel({ items: [{ title: 'Home' }] })
  state.mainApp = mainApp
  state.lock_is_in_app = false
  login.LoginWidget.addLogoutButton()
  expect(mainApp.items).toHaveLength(1)
  state.lock_is_in_app = true
  login.LoginWidget.addLogoutButton()
  mainApp.tabOf(mainApp.items[1])?.hide()
  login.LoginWidget.addLogoutButton()
  expect(mainApp.items).toHaveLength(2)
  expect(mainApp.tabOf(mainApp.items[1])?.shown).toBe(true)
})
