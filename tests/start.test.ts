import type { Locator, Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { setStage } from './harness.ts'
import { holdBack } from './player.ts'

const stage = setStage()

const noConnection = 'Please make sure you have a data connection.'
const reconnected = 'Internet connection found, switch to online mode?'

/** The names on the bar, as soon as there is one. */
async function bar(page: Page): Promise<string[]> {
  const tabs = page.getByRole('tab')
  await tabs.first().waitFor()
  return tabs.allInnerTexts()
}

test('the café starts, starts again without a connection, and offers to go online when it is back', async () => {
  const player = await stage.player()
  const { page } = player
  const tabs = await bar(page)
  expect(tabs.length).toBeGreaterThan(3)
  // The page has asked for them before the player could, which takes those replies.
  for (const path of ['getLanguageStrings.php', 'getAppearance.php', 'getAbout.php', 'getTabs.php'])
    expect(await stage.services.requests(path), path).toHaveLength(1)

  await player.offline()
  await page.reload()
  await page.getByText(noConnection).waitFor()
  await player.ready()
  expect(await bar(page)).toEqual(tabs)
  expect(await page.getByText(noConnection).count()).toBe(1)
  await player.picture('start-offline')
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText(noConnection).waitFor({ state: 'detached' })
  await page.getByRole('tab').nth(1).tap()

  await player.online()
  await page.getByText(reconnected).waitFor()
  await player.picture('start-reconnected')
  const isOffline = () => page.evaluate('is_running_in_offline')
  expect(await isOffline()).toBe(true)
  await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: 'Yes' }).tap()])
  await player.ready()
  expect(await isOffline()).toBe(false)
  expect(await bar(page)).toEqual(tabs)
})

const badAnswers = [{ drop: true }, { status: 500 }, { body: '' }, { body: '{"tabs":[' }]

test.each(['getAppearance.php', 'getAbout.php', 'getTabs.php'])(
  'no bad answer to %s leaves a first start with a blank page',
  async (path) => {
    const players = []
    for (const answer of badAnswers) {
      await stage.services.restore()
      await stage.services.answer({ path, ...answer })
      const player = await stage.player('wrenfold', { ready: false })
      await player.page.getByText(noConnection).waitFor()
      players.push(player)
    }
    await stage.services.restore()
    for (const player of players) {
      // The start gives up after a while, and then has a box of its own to try again.
      const again = player.page.getByRole('button', { name: /Yes|Retry/ })
      await again.waitFor()
      // It takes the place of the first message.
      expect(await player.page.getByRole('alertdialog').count()).toBe(1)
      await again.tap()
      await player.ready()
      expect((await bar(player.page)).length).toBeGreaterThan(3)
    }
  },
)

/** Notes what the page reads from the local store. */
function watchStore() {
  const read = new Set<string>()
  const getItem = Object.getOwnPropertyDescriptor(Storage.prototype, 'getItem')?.value as Storage['getItem']
  Storage.prototype.getItem = function (key) {
    if (this === localStorage) read.add(key)
    return getItem.call(this, key)
  }
  Object.assign(globalThis, { keysRead: read })
}

test('damaged texts in the local store do not keep the app from starting', async () => {
  const watched = await stage.player('wrenfold', { before: watchStore })
  const keys = await watched.page.evaluate<string[]>('[...keysRead]')
  expect(keys).toContain('app_wrenfold_refresh_tabChange')
  const tabs = await bar(watched.page)
  // These name another app to play.
  const damaged = keys.filter((key) => !key.endsWith('appnew'))
  for (const text of ['{', 'null', '[]', '7']) {
    const stored = Object.fromEntries(damaged.map((key) => [key, text]))
    const { page, context } = await stage.player('wrenfold', { stored })
    expect((await bar(page)).slice(0, 4), text).toEqual(tabs.slice(0, 4))
    await context.close()
  }
})

test.each(['refused', 'full'] as const)(
  'with a local store that is %s the app starts, and intro, login, tabs and reports go on',
  async (storage) => {
    const player = await stage.player({ storage })
    const { page } = player
    await page.getByRole('tab', { name: 'More' }).tap()
    await page.getByText('Regulars’ corner').first().tap()
    await player.logIn()
    const members = page.getByText('This month’s treat')
    await members.waitFor()
    await page.getByRole('tab', { name: 'Find us' }).tap()
    await members.waitFor({ state: 'hidden' })

    const intro = await stage.player('wrenfold-intro', { storage })
    const next = intro.page.getByRole('button', { name: 'Next' })
    await next.tap()
    await next.tap()
    const start = intro.page.getByRole('button', { name: 'Get Started' })
    await start.tap()
    await start.waitFor({ state: 'detached' })
    await expect.poll(() => stage.services.requests('event.php')).not.toHaveLength(0)
  },
)

const phone = { viewport: { width: 375, height: 667 }, hasTouch: true, isMobile: true }

test('the bar waits for code that arrives late, and code that cannot be had counts as a lost connection', async () => {
  const tabs = [{ tab_id: '901', name: 'gallery' }]
  await stage.services.answer({ path: 'getGallery.php', body: [] })
  const context = await stage.browser.newContext(phone)
  let come = () => {}
  const late = new Promise<void>((resolve) => (come = resolve))
  const asked = vi.fn()
  await context.route('**/assets/feature*.js', async (route) => {
    asked()
    await late
    await route.continue()
  })
  const player = await stage.player('wrenfold', { context, tabs, ready: false })
  const { page } = player
  await vi.waitFor(() => expect(asked).toHaveBeenCalled(), 20_000)
  // Longer than until the first look for what is missing.
  await page.waitForTimeout(1000)
  expect(await page.getByRole('tab').count()).toBe(0)
  come()
  await player.ready()
  expect(await page.evaluate('tabsIDs_in_app')).toContain('901')
  expect(await page.evaluate('json_GalleryInfo')).toEqual([])
  await page.getByRole('tab', { name: 'gallery' }).tap()

  const other = await stage.browser.newContext(phone)
  await other.route('**/assets/feature*.js', (route) => route.abort())
  const unlucky = await stage.player('wrenfold', { context: other, tabs, ready: false })
  await unlucky.page.getByText(reconnected).waitFor()
  await other.unrouteAll()
  await unlucky.page.getByRole('button', { name: 'Yes' }).tap()
  await unlucky.ready()
})

test('a new phone shows the first tab before it has the code of those that are not on the bar', async () => {
  const pages = ['Menu', 'Story', 'Team'].map((label, index) => ({
    tab_id: String(901 + index),
    name: 'blobview',
    label,
  }))
  const tabs = [
    ...pages,
    { tab_id: '910', label: 'Quiz', name: 'quiz' },
    { tab_id: '911', label: 'Last', name: 'blobview' },
  ]
  const context = await stage.browser.newContext(phone)
  await context.route('**/assets/feature*.js', (route) => route.abort())
  const { page } = await stage.player('wrenfold', { context, tabs, ready: false })
  await page.getByRole('tab', { name: 'More' }).tap()
  const row = page.getByText('Quiz', { exact: true })
  await row.tap()
  await page.getByText('Please check your connection').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  // The next start does without it, too.
  await page.reload()
  await page.getByRole('tab', { name: 'More' }).tap()
  await context.unrouteAll()
  await context.route('**/assets/feature*.js', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    await route.continue()
  })
  await row.tap()
  await page.getByText('Number of Questions').waitFor()
})

test('on a new phone a tap waits for the code that comes behind the first screen', async () => {
  const taps: Record<string, (page: Page) => [tap: Promise<unknown>, result: Locator]> = {
    'a locked page': (page) => [page.getByText('Regulars’ corner').tap(), page.getByLabel('Username')],
    preferences: (page) => [page.evaluate('onPreferences()'), page.getByText('Build Number')],
    'a web page': (page) => [
      page.evaluate(`openChildBrowser('https://wrenfold.example')`),
      page.getByText('This will open in your browser'),
    ],
  }
  for (const [name, act] of Object.entries(taps)) {
    const context = await stage.browser.newContext(phone)
    let isCut = true
    let arrive = () => {}
    const arrival = new Promise<void>((resolve) => (arrive = resolve))
    await context.route('**/assets/common-*.js', async (route) => {
      if (!isCut) await arrival
      return isCut ? route.abort() : route.continue()
    })
    const player = await stage.player('wrenfold', { context, ready: false })
    const { page } = player
    await page.getByRole('tab', { name: 'More' }).tap()
    await act(page)[0]
    await page.getByText('Please check your connection').waitFor()
    await page.getByRole('button', { name: 'OK' }).tap()
    // The next start does without it, too. A tap that came before this try has failed would share its end.
    const failed = page.waitForEvent('requestfailed', (request) => request.url().includes('/common-'))
    await page.reload()
    await failed
    isCut = false
    await page.getByRole('tab', { name: 'More' }).tap()
    const [tapped, result] = act(page)
    await tapped
    await page.getByRole('status', { name: 'Loading' }).waitFor()
    expect(await result.isVisible(), name).toBe(false)
    arrive()
    await result.waitFor()
  }
})

test.each(['tabbar', 'side'])(
  'who leaves a preview with %s navigation before the code for it is there does so when it comes',
  async (navigation_type) => {
    const context = await stage.browser.newContext(phone)
    const arrive = await holdBack(context, '**/assets/common-*.js')
    const { page } = await stage.player({
      context,
      tabs: ['2', '3'].map((tab_id) => ({ tab_id, name: 'blobview', label: `Page ${tab_id}` })),
      appearance: { navigation_type },
      stored: { previewApp_loginType: 'CRM', last_appcode: 'changer' },
      ready: false,
    })
    if (navigation_type === 'side') {
      await page.locator('.button-burger:visible').tap()
      await page.getByText('Logout', { exact: true }).tap()
      await page.getByRole('button', { name: 'Yes' }).tap()
    } else await page.getByRole('tab', { name: 'Logout' }).tap()
    await page.getByText('You are Logged out!').first().waitFor()
    const left = page.waitForEvent('framenavigated')
    arrive()
    await left
    expect(await page.evaluate(`localStorage.getItem('last_appcode')`)).toBe(null)
  },
)

test('what the menu asks when its code comes late lies over the page that was waited for', async () => {
  const locations = ['Mill Lane', 'Harbour'].map((location_name, location_id) => ({
    location_id,
    location_name,
  }))
  const tabs = [
    ...['901', '902', '903', '904'].map((tab_id) => ({ tab_id, name: 'blobview' })),
    { tab_id: '910', label: 'Order', name: 'menu', locations, default_location: 'false' },
  ]
  const context = await stage.browser.newContext(phone)
  const arrive = await holdBack(context, '**/assets/feature*.js')
  const { page } = await stage.player('wrenfold', { context, tabs, ready: false })
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Order', { exact: true }).tap()
  await page.getByRole('status', { name: 'Loading' }).waitFor()
  arrive()
  const picker = page.locator('#AF_valuePicker_form[aria-modal=true]')
  await page.getByText('Select Menu').waitFor()
  await picker.getByText('Harbour').tap()
  await picker.waitFor({ state: 'hidden' })
  expect(await page.getByLabel('Select Menu').inputValue()).toBe('Harbour')
})

test('taps do nothing while the app waits for an answer', async () => {
  const player = await stage.player()
  const { page } = player
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Regulars’ corner').first().tap()
  await page.getByLabel('Username').fill('ann@wrenfold.example')
  await page.getByLabel('Password', { exact: true }).fill('scone')
  const answer = await player.holdBack('submitLogin.php')
  const back = page.getByRole('button', { name: 'Back' }).last()
  await Promise.all([
    page.waitForRequest(/submitLogin\.php/),
    page.getByRole('button', { name: 'Login' }).tap(),
  ])
  // Even when something has removed the mask.
  await page.evaluate('HideMask()')
  await back.tap({ force: true })
  answer()
  await page.getByText('Invalid credentials!').waitFor()
  expect(await page.getByLabel('Username').isVisible()).toBe(true)
  await back.tap()
  await page.getByLabel('Username').waitFor({ state: 'hidden' })
})

test('the data of the first screens is there before the app starts', async () => {
  const locations = ['Mill Lane', 'Harbour'].map((location_name, location_id) => ({
    location_id,
    location_name,
  }))
  const tabs = [
    { tab_id: '901', name: 'menu', locations, default_location: 'false' },
    { tab_id: '903', name: 'loyalty' },
    { tab_id: '904', name: 'directoryList', tab_blob: [{ id: '12' }] },
  ]
  const soup = { id: 1, name: 'Soup', category: 'Lunch', price: '4.5', image: 'soup.jpg' }
  await stage.services.answer({ path: 'getMenu-v3.php', body: { menuitems: [soup] }, delay: 1000 })
  await stage.services.answer({ path: 'getLoyalty.php', body: [{ loyalty_percent: '5' }] })
  await stage.services.answer({ path: 'loyaltyData.php', body: { offers: [], user: {}, messages: {} } })
  await stage.services.answer({ path: 'getDirectory_new.php', body: '' })

  const stored = { app_wrenfold_lat: '53', app_wrenfold_lon: '-5' }
  const player = await stage.player({ stored, tabs })
  const { page } = player
  expect(await page.evaluate('json_MenuInfo[0].price')).toBe('4.50')
  expect(await page.evaluate('DIRECTORY_REPOSITORY.GetList(12).then(({ items }) => items)')).toEqual([])
  await player.picture('start-default-location')
  await page.getByRole('button', { name: 'Harbour' }).tap()
  await expect.poll(() => page.evaluate('vl.storage.local.getItem("takeaway_location")')).toBe('Harbour')
})

test('a start whose time a silent service has used up still puts the cart back', async () => {
  const tabs = ['menu', 'cart'].map((name, index) => ({ tab_id: String(901 + index), name, label: name }))
  const player = await stage.player({ tabs })
  const { page } = player
  await page.evaluate("addToCart('5', true)")
  await page.route('**/*.php*', () => {})
  await page.reload()
  await player.ready()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await page.getByRole('tab', { name: 'cart' }).tap()
  await page.getByText('Roast tomato soup').waitFor()
})

test('photos and videos that the start could not wait for are asked for by their tabs', async () => {
  const player = await stage.player({ tabs: [{ tab_id: '900', name: 'blobview' }] })
  const { page } = player
  const tabs = [
    { tab_id: '901', name: 'gallery', label: 'Photos' },
    { tab_id: '902', name: 'videodirectory', label: 'Films' },
  ]
  await stage.services.change('wrenfold', { tabs })
  const isData = /getGallery|getVideoDirectory/
  await page.route(isData, () => {})
  await page.reload()
  await player.ready()
  await stage.services.answer({ path: 'getGallery.php', body: [{ image: 'a.png' }] })
  await stage.services.answer({
    path: 'getVideoDirectory.php',
    body: [{ name: 'Baking', category: 'Kitchen' }],
  })
  await page.unroute(isData)
  await page.getByRole('tab', { name: 'Photos' }).tap()
  await page.getByRole('group', { name: 'Photos' }).waitFor()
  await page.getByRole('tab', { name: 'Films' }).tap()
  await page.getByText('Kitchen').waitFor()
})

test('on an iPhone no request of the native shell is answered from a cache', async () => {
  await stage.player({ phone: 'iOS' })
  const requests = await stage.services.requests('.php')
  expect(requests.map(({ path }) => path)).toContain('services/getTabs.php')
  expect(requests.filter(({ headers }) => headers['cache-control'] !== 'no-cache')).toEqual([])
})
