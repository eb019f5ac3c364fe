import type { BrowserContext, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const ann = { id: '41', email: 'ann@wrenfold.example', password: 'teacake', home: '3 Lock Cottages' }
const cara = { id: '43', email: 'cara@wrenfold.example', password: 'flapjack', home: '8 Mill Row' }

const tabs = [
  { tab_id: '1', name: 'account', label: 'Account' },
  { tab_id: '2', name: 'messageCentre', label: 'Ask Us' },
  {
    tab_id: '3',
    name: 'form',
    label: 'Feedback',
    tab_blob: { 1: { name: 'view', type: 'input', title: 'Your view', order: '1' } },
  },
  {
    tab_id: '4',
    name: 'webview',
    label: 'Club',
    mode_webapp: 'inline',
    url: '/club?appUserId=[appUserId]&appUserEmail=[appUserEmail]',
  },
  { tab_id: '5', name: 'cart', label: 'Order' },
  { tab_id: '6', name: 'menu', label: 'Menu' },
]

async function logIn(player: Player, { email, password, home }: typeof ann): Promise<void> {
  const { page } = player
  await player.open('Account')
  await page.getByRole('button', { name: 'Login' }).first().tap()
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Login' }).last().tap()
  await page.getByText(home).filter({ visible: true }).waitFor()
}

async function logOut(player: Player): Promise<void> {
  await player.open('Account')
  await player.accountPage('Details')
  await player.page.getByRole('button', { name: 'Logout' }).tap()
  await player.page.getByRole('button', { name: 'Create Account' }).waitFor()
}

/** A browser with room for all tabs on the bar: their cards outlive every change. */
function openWide(): Promise<BrowserContext> {
  return stage.browser.newContext({ viewport: { width: 800, height: 900 }, hasTouch: true, isMobile: true })
}

/** The business writes to a customer. */
async function writeTo(customer: string, text: string): Promise<void> {
  const query = new URLSearchParams({
    user_id: customer,
    message_type: 'adminMessage',
    user_message: text,
    last_message_id: '999',
  })
  await fetch(`${stage.services.address}/services/getMessage.php?${query}`)
}

const bubbles = (page: Page) => page.locator('.message_bubble:visible').allInnerTexts()
const messageField = (page: Page) => page.getByPlaceholder('Send a message...')
const club = (page: Page) => page.locator('.webview_frame iframe').getAttribute('src')

const areaOf = (deliveryCost: number) => ({ deliveryCost, freeDeliveryOrderValue: 500 })
const anyOrigin = { 'Access-Control-Allow-Origin': '*' }

/** Has the services answer at once, unless the answer is given, but keeps it on its way. */
async function holdBack(page: Page, path: string, answer?: { json: unknown }): Promise<() => void> {
  let release = () => {}
  const wait = new Promise<void>((resolve) => (release = resolve))
  await page.route(
    new RegExp(path),
    async (route) => {
      const held = answer ? { ...answer, headers: anyOrigin } : { response: await route.fetch() }
      await wait
      await route.fulfill(held).catch(() => {})
    },
    { times: 1 },
  )
  return release
}

test('two customers and a visitor take turns on one phone, and each finds only what is theirs', async () => {
  const context = await openWide()
  await context.route('**/club?*', (route) => route.fulfill({ body: 'Welcome', contentType: 'text/html' }))
  // Each lives in a delivery area of their own.
  await context.route('**/getDeliveryArea.php*', async (route) => {
    const isAnn = route.request().headers().authorization?.includes(`:${ann.id}:`)
    await route.fulfill({ json: { success: true, area: areaOf(isAnn ? 7 : 1) }, headers: anyOrigin })
  })
  const player = await stage.player('wrenfold-ordering', { tabs, context })
  const { page } = player
  await writeTo(ann.id, 'Your results, Ann')
  await writeTo(cara.id, 'Your cake, Cara')

  await player.open('Ask Us')
  await messageField(page).fill('Do you bake rye?')
  await page.getByRole('button', { name: 'Send' }).tap()
  await expect.poll(() => bubbles(page)).toEqual(['Do you bake rye?'])
  await player.open('Feedback')
  await page.getByLabel('Your view').fill('Typed before the login')
  await player.open('Club')
  expect(await club(page)).toContain('[appUserId]')

  await logIn(player, ann)
  await player.open('Ask Us')
  await expect.poll(() => bubbles(page)).toEqual(['Your results, Ann'])
  await messageField(page).fill('Not sent by Ann')
  await player.open('Feedback')
  expect(await page.getByLabel('Your view').inputValue()).toBe('Typed before the login')
  await player.open('Club')
  expect(await club(page)).toContain(`appUserId=${ann.id}&appUserEmail=${ann.email}`)
  await page.evaluate("['5', '5'].forEach((id) => addToCart(id, true))")
  await page.getByRole('tab', { name: /^Order/ }).tap()
  const total = page.locator('.cart_summary_delivery .summary_price')
  await expect.poll(() => total.innerText()).toBe('£20.00')

  // What Ann has asked for arrives when Cara is there.
  const release = [
    await holdBack(page, 'getMessage\\.php'),
    await holdBack(page, 'getDeliveryArea\\.php', { json: { success: true, area: areaOf(7) } }),
  ]
  await writeTo(ann.id, 'More results, Ann')
  await player.open('Ask Us')
  await page.evaluate('void cartLoadDeliveryArea(true)')
  await logOut(player)
  await logIn(player, cara)
  for (const arrive of release) arrive()

  await player.open('Ask Us')
  await expect.poll(() => bubbles(page)).toEqual(['Your cake, Cara'])
  expect(await messageField(page).inputValue()).toBe('')
  await player.open('Feedback')
  expect(await page.getByLabel('Your view').inputValue()).toBe('')
  await player.open('Club')
  expect(await club(page)).toContain(`appUserId=${cara.id}&appUserEmail=${cara.email}`)
  await page.getByRole('tab', { name: /^Order/ }).tap()
  await expect.poll(() => total.innerText()).toBe('£14.00')
  await player.open('Account')
  await player.accountPage('Details')
  expect(await page.getByLabel('Email').inputValue()).toBe(cara.email)

  await logOut(player)
  await player.open('Ask Us')
  await expect.poll(() => bubbles(page)).toEqual(['Do you bake rye?'])
  await logIn(player, ann)
  await player.open('Ask Us')
  await expect.poll(() => bubbles(page)).toEqual(['Your results, Ann', 'More results, Ann'])
})

test('figures, lists and diaries of services are those of whoever is at the phone', async () => {
  const { tabs: fitness } = await stage.services.document('wrenfold-training', 'tabs')
  const suppliers = `${stage.services.address}/services/suppliers.php`
  const list = {
    tab_id: '8',
    name: 'viewdata',
    label: 'Mine',
    api: JSON.stringify({ url: suppliers, params: { user: { type: 'app', value: 'user' } } }),
  }
  const player = await stage.player('wrenfold-charts', {
    context: await openWide(),
    tabs: [
      { tab_id: '1', name: 'account', label: 'Account' },
      { tab_id: '2', name: 'chart', label: 'Ask' },
      { tab_id: '3', name: 'alerts', label: 'Ideas' },
      ...fitness.filter(({ name }) => name === 'mrw_fooddiary'),
      list,
    ],
  })
  const { page } = player
  await logIn(player, ann)
  await player.open('Ask')
  await page.getByPlaceholder('Type your questions here').fill('Orders so far')
  await page.getByRole('button', { name: 'Send' }).tap()
  await page.getByText('Orders so far').waitFor()
  await player.open('Food Diary')
  await page.getByLabel('Username').fill(ann.email)
  await page.getByRole('textbox', { name: 'Password' }).fill(ann.password)
  await page.getByRole('button', { name: 'Login' }).tap()
  await page.getByText('Porridge with apple').waitFor()
  await player.open('Mine')
  await expect.poll(async () => (await stage.services.requests('suppliers.php')).length).toBe(1)

  await logOut(player)
  await logIn(player, cara)
  await player.open('Ask')
  await page.getByText('No questions yet').waitFor()
  const askedFor = (await stage.services.requests('getAlerts.php')).map(({ query }) => query.key)
  expect(askedFor.at(-1)).toBe(cara.id)
  await player.open('Mine')
  await expect.poll(async () => (await stage.services.requests('suppliers.php')).length).toBe(2)
  await player.open('Food Diary')
  await page.getByLabel('Username').waitFor()
  // Nor does it stand below the login.
  expect(await page.getByText('Porridge with apple').count()).toBe(0)
})

test('who logs in or out in another window does so in every area of this one', async () => {
  const first = await stage.player('wrenfold-messages', { tabs: tabs.slice(0, 4) })
  await first.context.route('**/club?*', (route) => route.fulfill({ body: 'Welcome' }))
  const second = await stage.player('wrenfold-messages', { context: first.context })
  await writeTo(ann.id, 'Your results, Ann')
  await second.open('Ask Us')
  await logIn(first, ann)
  await expect.poll(() => bubbles(second.page)).toEqual(['Your results, Ann'])
  await second.open('Club')
  await expect.poll(() => club(second.page)).toContain(`appUserId=${ann.id}&appUserEmail=${ann.email}`)
  await second.open('Ask Us')
  await messageField(second.page).fill('Not sent by Ann')
  await logOut(first)
  await second.open('Ask Us')
  await expect.poll(() => bubbles(second.page)).toEqual([])
  expect(await messageField(second.page).inputValue()).toBe('')
})

test('a diary with a login of its own is closed in every window when its reader logs out in one', async () => {
  const { tabs: fitness } = await stage.services.document('wrenfold-training', 'tabs')
  const first = await stage.player('wrenfold-training', { tabs: fitness })
  await first.page.getByRole('tab', { name: 'Food Diary' }).tap()
  await first.logIn()
  await first.page.getByText('Porridge with apple').waitFor()
  const second = await stage.player('wrenfold-training', { context: first.context })
  await second.open('Food Diary')
  const food = second.page.getByText('Porridge with apple')
  await food.waitFor()
  await first.page.evaluate("logout_clear_list('yes')")
  await food.waitFor({ state: 'hidden' })
  await second.page.getByRole('tab', { name: 'Food Diary' }).tap()
  await second.page.getByLabel('Username').waitFor()
})

test('details that were changed without a connection arrive later, and no message is skipped', async () => {
  const player = await stage.player('wrenfold-messages', { tabs: tabs.slice(0, 3) })
  const { page } = player
  await logIn(player, ann)
  await player.accountPage('Details')
  await page.getByLabel('Phone').fill('01632 960999')
  await stage.services.answer({ path: 'userActions.php', drop: true })
  await player.open('Home')
  await expect.poll(async () => (await stage.services.requests('userActions.php')).length).toBeGreaterThan(0)
  await logOut(player)
  await stage.services.restore('userActions.php')
  await logIn(player, ann)
  await expect.poll(() => page.getByLabel('Phone').inputValue()).toBe('01632 960999')

  await stage.services.rules({ tellsOnlyLastId: true })
  await player.open('Ask Us')
  await expect.poll(async () => (await stage.services.requests('getMessage.php')).length).toBe(1)
  await writeTo(ann.id, 'Before your question')
  const question = 'Is a<b? Ask <ann@wrenfold.example>'
  await messageField(page).fill(question)
  await page.getByRole('button', { name: 'Send' }).tap()
  await expect.poll(() => bubbles(page), { timeout: 15_000 }).toEqual(['Before your question', question])
})

test('nothing of who has left goes to a web page, or into the details of who comes next', async () => {
  const context = await openWide()
  const told: string[] = []
  await context.route('**/club?*', (route) => {
    told.push(new URL(route.request().url()).search)
    return route.fulfill({ body: 'Welcome', contentType: 'text/html' })
  })
  const closed = { tab_id: '9', name: 'blobview', label: 'Members', tab_blob: 'Inside', tab_locked: '1' }
  const player = await stage.player('wrenfold-messages', { tabs: [tabs[0]!, tabs[3]!, closed], context })
  const { page } = player
  await logIn(player, ann)
  await player.accountPage('Details')
  await page.getByLabel('Phone').fill('01632 960999')
  await stage.services.answer({ path: 'userActions.php', drop: true })
  await player.open('Club')
  await expect.poll(() => told.at(-1)).toContain(ann.email)
  await page.getByRole('tab', { name: 'Logout' }).tap()
  await page.getByRole('button', { name: 'OK' }).tap()
  await player.open('Club')
  await expect.poll(() => told.at(-1)).toContain('[appUserEmail]')
  expect(told.filter((query) => query.includes('[appUserId]') && query.includes(ann.email))).toEqual([])

  // What Ann has changed is on its way when she leaves, and fails when Cara is there.
  let fail = () => {}
  const failure = new Promise<void>((resolve) => (fail = resolve))
  const sending = page.waitForRequest(/userActions\.php/)
  await page.route(/userActions\.php/, async (route) => {
    await failure
    await route.abort()
  })
  await logIn(player, ann)
  await sending
  await logOut(player)
  await logIn(player, cara)
  const failed = page.waitForEvent('requestfailed', (request) => request.url().includes('userActions.php'))
  fail()
  await failed
  await player.open('Club')
  await player.open('Account')
  await player.accountPage('Details')
  expect(await page.getByLabel('Phone').inputValue()).toBe('01632 960243')
})

test('a message that fails when its writer has left is no news to who comes next', async () => {
  const player = await stage.player('wrenfold-messages', {
    tabs: tabs.slice(0, 2),
    context: await openWide(),
  })
  const { page } = player
  await logIn(player, ann)
  await player.open('Ask Us')
  await expect.poll(async () => (await stage.services.requests('getMessage.php')).length).toBe(1)
  let fail = () => {}
  const failure = new Promise<void>((resolve) => (fail = resolve))
  await page.route(/user_message=Hello/, async (route) => {
    await failure
    await route.abort()
  })
  await messageField(page).fill('Hello')
  const sending = page.waitForRequest(/user_message=Hello/)
  await page.getByRole('button', { name: 'Send' }).tap()
  const failed = page.waitForEvent('requestfailed', (request) => request.url().includes('user_message=Hello'))
  await sending
  await logOut(player)
  await logIn(player, cara)
  await player.open('Ask Us')
  await page.getByText('No messages yet').waitFor()
  fail()
  await failed
  await page.waitForTimeout(200)
  expect(await page.getByText('Connection Error').count()).toBe(0)
})

test('lists that were looked at before a login, or are on show in another window, load again for who has come', async () => {
  const own = [tabs[0]!, { tab_id: '3301', name: 'coupon', label: 'Offers' }]
  const player = await stage.player('wrenfold-vouchers', { tabs: own, context: await openWide() })
  const cake = player.page.locator('.x-list-row:visible').filter({ hasText: 'Cake' })
  const askedFor = async () =>
    (await stage.services.requests('appCouponData.php')).map(({ form }) => form.userId)
  await player.open('Offers')
  await cake.waitFor()
  await logIn(player, ann)
  await player.open('Offers')
  await cake.waitFor()
  expect(await askedFor()).toEqual(['', ann.id])

  const other = await stage.player('wrenfold-vouchers', { context: player.context })
  await logOut(other)
  await logIn(other, cara)
  await player.open('Offers')
  await cake.waitFor()
  expect((await askedFor()).at(-1)).toBe(cara.id)
})
