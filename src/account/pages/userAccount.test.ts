import { beforeEach, expect, test, vi } from 'vitest'
import { userAddresses } from '../../addresses/index.ts'
import { calls } from '../../core/calls.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { wait } from '../../core/wait.ts'
import { userSession } from '../../services/session.ts'
import { openTestApp, page } from '../../shell/testApp.fixture.ts'
import { alerts } from '../../ui/alerts.ts'
import { feature } from './feature.ts'
import { account } from './userAccount.ts'

const sent: Record<string, string>[] = []
let answer: (form: Record<string, string>) => unknown

beforeEach(() => {
  sent.length = 0
  answer = () => []
  vi.stubGlobal('fetch', async (_: string, { body }: { body?: URLSearchParams }) => {
    const form = Object.fromEntries(body ?? [])
    sent.push(form)
    return Response.json(await answer(form))
  })
  userSession.clearSession()
  userAddresses.addresses = [{ type: 'delivery', line1: '3 Lock Cottages' }]
})

const updates = () => sent.filter(({ action }) => action === 'update_user')
const field = (name: string) => document.querySelector<HTMLInputElement>(`[name=${name}]`)
const type = (name: string, value: string) => Object.assign(field(name) ?? {}, { value })
const pressed = () => document.querySelector('.x-segmented-button .x-button-pressed')?.textContent?.trim()

async function openAccount(tab = {}, first = {}) {
  return openTestApp([page('1', first), page('2', { name: 'account', label: 'Account', ...tab })], {
    // Names are published only once.
    features: [{ tabTypes: feature.tabTypes ?? {}, calls: feature.calls ?? {} }],
  })
}

function logIn(profile = true) {
  userSession.setSession({ userId: 7, userAccessToken: 'a' })
  if (!profile) return
  for (const key of ['user_fullname', 'user_phone', 'user_email']) local.setItem(key, 'known')
}

test('visitors come to the details, known users to their history', async () => {
  const app = await openAccount()
  app.setActiveItem(1)
  expect(pressed()).toBe('Details')
  expect(document.querySelector('#main_account_button')?.textContent?.trim()).toBe('Create Account')
  app.setActiveItem(0)
  logIn()
  state.cachedButtonSelected = null
  app.setActiveItem(1)
  expect(pressed()).toBe('History')
  expect(document.querySelector('#main_account_button')?.textContent?.trim()).toBe('Save')
})

test('the details show the address that the checkout has changed meanwhile', async () => {
  const app = await openAccount()
  app.setActiveItem(1)
  app.setActiveItem(0)
  userAddresses.saveDeliveryAddress({ type: 'delivery', line1: '5 Quay Street' })
  app.setActiveItem(1)
  expect(document.querySelector('#account-address-label')?.textContent?.trim()).toBe('5 Quay Street')
})

test('each of several account tabs follows a login and a logout', async () => {
  const app = await openAccount({}, { name: 'account', label: 'Yours' })
  app.setActiveItem(1)
  app.setActiveItem(0)
  const mainButton = () => app.activeItem?.el.querySelector('#main_account_button')?.textContent?.trim()
  logIn()
  calls.resetAccountPages?.()
  expect(mainButton()).toBe('Save')
  userSession.clearSession()
  calls.logoutAccountPage?.()
  expect(mainButton()).toBe('Create Account')
})

test('a page that the owner has switched off is never opened', async () => {
  const app = await openAccount({ account_history: '0', account_details: null })
  logIn()
  app.setActiveItem(1)
  account.opened?.switchToPage(1)
  expect(pressed()).toBe('Details')
})

test('who comes from the cart can log in and complete the details also where the owner offers none', async () => {
  const app = await openAccount({ account_details: '0' })
  app.setActiveItem(1)
  expect(pressed()).toBe('History')
  app.setActiveItem(0)
  state.returnToCartUntil = new Date(Date.now() + 60_000)
  app.setActiveItem(1)
  expect(account.opened?.buttonSelected).toBe(0)
  state.returnToCartUntil = false
})

test('who leaves the details saves what has changed, and nothing else', async () => {
  const app = await openAccount()
  logIn()
  app.setActiveItem(1)
  account.opened?.switchToPage(0)
  app.setActiveItem(0)
  expect(updates()).toEqual([])

  app.setActiveItem(1)
  type('user_phone', '01632')
  type('user_fullname', 'null')
  // Nobody wants to log in with half an address.
  type('user_email', 'ann@x')
  app.setActiveItem(0)
  // What says nothing goes out empty.
  const changed = { user_phone: '01632', user_fullname: '', user_lat: '', submissionType: 'update' }
  await vi.waitFor(() => expect(updates()).toMatchObject([changed]))
  expect(updates()[0]).not.toHaveProperty('user_email')

  app.setActiveItem(1)
  type('user_email', 'a@b.c')
  app.setActiveItem(0)
  await vi.waitFor(() => expect(updates()[1]).toMatchObject({ user_email: 'a@b.c' }))
})

test('what was changed on another phone stays as it is there', async () => {
  const app = await openAccount()
  logIn()
  const accountDetails = { user_fullname: 'known', user_phone: '01633', user_email: 'new@x.test' }
  answer = ({ action }) => (action ? { status: 'success' } : { success: true, accountDetails })
  app.setActiveItem(1)
  account.opened?.switchToPage(0)
  type('user_fullname', 'Ann')
  document.querySelector<HTMLElement>('#main_account_button')?.click()
  await vi.waitFor(() => expect(updates()).toMatchObject([{ ...accountDetails, user_fullname: 'Ann' }]))

  // Nobody knows what it is when the question for it gets no answer.
  answer = ({ action }) => (action ? { status: 'success' } : Promise.reject(new Error('cut')))
  type('user_fullname', 'Anna')
  document.querySelector<HTMLElement>('#main_account_button')?.click()
  await vi.waitFor(() => expect(updates()).toHaveLength(2))
  expect(updates()[1]).toMatchObject({ user_fullname: 'Anna' })
  expect(updates()[1]).not.toHaveProperty('user_phone')
})

test('after a start orders name the customer as other phones do, and nothing else happens', async () => {
  localStorage.clear()
  logIn()
  const [earn, lead] = [vi.fn(), vi.fn()]
  Object.assign(calls, { account_setLoyalty: earn, changeToTabType: lead })
  state.returnToCartUntil = new Date(Date.now() + 60_000)
  answer = () => ({ success: true, accountDetails: { user_phone: '01633', user_loyalty_available: '5.00' } })
  feature.restore?.()
  await vi.waitFor(() => expect(local.getItem('account_phone')).toBe('01633'))
  expect([earn, lead].flatMap(({ mock }) => mock.calls)).toEqual([])
  state.returnToCartUntil = false
})

test('a form that waits for the details of a fresh login does not overwrite them', async () => {
  const app = await openAccount()
  logIn(false)
  app.setActiveItem(1)
  app.setActiveItem(0)
  expect(updates()).toEqual([])
})

test('details that come while somebody reads another page stay in the background', async () => {
  const app = await openAccount()
  logIn(false)
  app.setActiveItem(1)
  document.querySelectorAll<HTMLElement>('.x-segmented-button input')[1]?.click()
  calls.resetAccountPages?.()
  expect(pressed()).toBe('History')
  // What has come may add a page.
  calls.account_getLoyalty = () => 5
  calls.resetAccountPages?.()
  delete calls.account_getLoyalty
  expect(document.querySelectorAll('.x-segmented-button input')).toHaveLength(3)
  expect(pressed()).toBe('History')
})

test('details that come while somebody types fill only the other fields', async () => {
  const app = await openAccount()
  logIn(false)
  app.setActiveItem(1)
  field('user_phone')?.focus()
  type('user_phone', '01632')
  for (const key of ['user_fullname', 'user_phone', 'user_email']) local.setItem(key, 'known')
  calls.resetAccountPages?.()
  expect([field('user_fullname')?.value, field('user_phone')?.value]).toEqual(['known', '01632'])
})

test.each([
  ['no answer', undefined, undefined],
  ['an error', { success: false, error: 'server_busy' }, { status: 'success' }],
  ['a refusal', { success: false, error: 'invalid_auth' }, { status: 'success' }],
])(
  'what is changed before the details have come erases only what the user has emptied: %s',
  async (_, failure, saved) => {
    const app = await openAccount()
    logIn(false)
    local.setItem('user_fullname', 'Typed')
    answer = ({ action }) => (action ? saved : failure)
    app.setActiveItem(1)
    type('user_phone', '01632')
    type('user_fullname', '')
    app.setActiveItem(0)
    await vi.waitFor(() => expect(updates()).toMatchObject([{ user_phone: '01632', user_fullname: '' }]))
    expect(updates()[0]).not.toHaveProperty('user_email')
    await wait(0)
    app.setActiveItem(1)
    expect(field('user_phone')?.value).toBe('01632')

    const accountDetails = { user_fullname: 'Ann Lee', user_phone: '1', user_email: 'ann@x.test' }
    answer = ({ action }) => (action ? { status: 'success' } : { success: true, accountDetails })
    type('user_phone', '01633')
    app.setActiveItem(0)
    const whole = { user_email: 'ann@x.test', user_phone: '01633' }
    await vi.waitFor(() => expect(updates().at(-1)).toMatchObject(whole))
    expect([field('user_email')?.value, field('user_phone')?.value]).toEqual(['ann@x.test', '01633'])
  },
)

test('what a busy server has refused goes out with the next "Save"', async () => {
  const app = await openAccount()
  logIn(false)
  answer = ({ action }) => (action ? { status: 'fail' } : { success: false, error: 'server_busy' })
  app.setActiveItem(1)
  type('user_phone', '01632')
  const save = () => document.querySelector<HTMLElement>('#main_account_button')?.click()
  save()
  await vi.waitFor(() => expect(document.body.textContent).toContain('please try again later'))

  const accountDetails = { user_fullname: 'Ann Lee', user_phone: '1', user_email: 'ann@x.test' }
  answer = ({ action }) => (action ? { status: 'success' } : { success: true, accountDetails })
  save()
  await vi.waitFor(() => expect(updates()).toHaveLength(2))
  expect(updates()[1]).toMatchObject({ ...accountDetails, user_phone: '01632' })
})

test.each([
  ['user_phone', 2],
  // Nobody keeps it for a second try.
  ['user_password', 1],
])('who leaves after a refusal of %s is not told again', async (name, tries) => {
  const tell = vi.spyOn(alerts, 'alertSorry')
  const app = await openAccount()
  logIn()
  answer = ({ action }) => (action ? { status: 'fail' } : [])
  app.setActiveItem(1)
  account.opened?.switchToPage(0)
  type(name, '01632')
  if (name === 'user_password') type('user_repassword', '01632')
  document.querySelector<HTMLElement>('#main_account_button')?.click()
  await vi.waitFor(() => expect(tell).toHaveBeenCalledOnce())
  for (const position of [0, 1, 0]) {
    app.setActiveItem(position)
    await wait(20)
  }
  expect(updates()).toHaveLength(tries)
  expect(tell).toHaveBeenCalledOnce()
})

test('a form that is older than what another window has heard does not erase it', async () => {
  const app = await openAccount()
  const accountDetails = { user_fullname: 'known', user_phone: 'known', user_email: 'known' }
  answer = ({ action }) => (action ? [] : { success: true, accountDetails })
  logIn(false)
  app.setActiveItem(1)
  logIn()
  type('user_phone', '01632')
  app.setActiveItem(0)
  const whole = { user_fullname: 'known', user_phone: '01632', user_email: 'known' }
  await vi.waitFor(() => expect(updates()).toMatchObject([whole]))
})

test('a page that closes while the details are asked for sends them all the same, with what was typed', async () => {
  await openAccount()
  logIn(false)
  const accountDetails = { user_fullname: 'Ann Lee', user_phone: '1', user_email: 'ann@x.test' }
  answer = ({ action }) => (action ? { status: 'success' } : { success: true, accountDetails })
  const opened = account.open('Account')
  type('user_phone', '01632')
  opened.hide()
  opened.destroy()
  await vi.waitFor(() => expect(updates()).toMatchObject([{ ...accountDetails, user_phone: '01632' }]))
})

test('what was typed before a login from elsewhere is nobody’s change', async () => {
  const app = await openAccount()
  app.setActiveItem(1)
  type('user_email', 'typed@x.test')
  logIn()
  app.setActiveItem(0)
  expect(updates()).toEqual([])
})

test('an answer to changed details that comes after the logout is dropped', async () => {
  const app = await openAccount()
  logIn()
  app.setActiveItem(1)
  account.opened?.switchToPage(0)
  type('user_phone', '01632')
  let reply = (_: unknown) => {}
  answer = ({ action }) => (action === 'update_user' ? new Promise((resolve) => (reply = resolve)) : [])
  app.setActiveItem(0)
  await vi.waitFor(() => expect(updates()).toHaveLength(1))
  userSession.clearSession()
  expect(calls.logoutAccountPage?.()).toBe(true)
  reply({ status: 'success', details: { user_email: 'ann@x.test' } })
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(local.getItem('user_email')).toBeNull()
  app.setActiveItem(1)
  expect(pressed()).toBe('Details')
  expect(field('user_phone')?.value).toBe('')
})
