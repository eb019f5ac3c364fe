import { expect, test } from 'vitest'
import { agents, setStage } from './harness.ts'

const stage = setStage()

test('news are read without a connection, and nothing in them can act', async () => {
  const player = await stage.player('wrenfold-content')
  const { page } = player
  await player.offline()
  await page.reload()
  await player.ready()
  await page.getByRole('button', { name: 'OK' }).tap()

  await player.open('Village news')
  await page.getByText('Spring market').tap()
  const article = page.getByRole('article')
  await article.getByText('a knife grinder').waitFor()
  expect(await article.locator('[onclick]').count()).toBe(0)
  await article.getByRole('link', { name: 'Book one' }).tap()
  await page.getByText('Open In Browser').waitFor()
  await page.getByRole('button', { name: 'Cancel' }).tap()
  await player.back()
  await page.getByText('Choir looks for basses').waitFor()
})

test('a quiz ends with its last answer or with its time, and stays in the history', async () => {
  const player = await stage.player('wrenfold-content')
  const { page } = player
  await player.open('Quiz')
  await page.getByRole('button', { name: 'Fewer questions' }).tap()
  expect(await page.getByLabel('Number of Questions').inputValue()).toBe('50')
  await page.getByRole('button', { name: 'Tea & coffee' }).tap()
  await page.getByText('0:04:5').waitFor()
  await page.getByRole('button', { name: 'Next Question' }).tap()
  await page.getByText('Please select a answer.').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText('80 °C').tap()
  await page.getByRole('button', { name: 'Next Question' }).tap()
  await page.getByText('A large tea').tap()
  await page.getByRole('button', { name: 'End Quiz' }).tap()
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText('50% correct!').waitFor()
  await player.back()

  // The time runs out on another tab.
  await page.getByRole('button', { name: 'Bread' }).tap()
  await page.getByText('Wild yeast').tap()
  await page.getByRole('button', { name: 'Next Question' }).tap()
  await player.open('Home')
  await page.evaluate(() => Object.assign(globalThis, { quiz_secondsLimitPerQuestion: 0 }))
  await page.getByText("Time's Up").waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText('33% correct!').waitFor()

  await player.open('More', 'Your scores')
  expect(await page.locator('.quiz_badge').allTextContents()).toEqual(['50%', '33%'])
  await page.locator('.quiz_badge').last().tap()
  await page.getByRole('button', { name: 'Question 1' }).tap()
  await page.getByText('Flour and water catch wild yeast').tap()
  expect(await page.getByLabel('Selection').inputValue()).toBe('Wild yeast')
})

test('photos follow the finger, only those near it are on the page, and reviews change their stars', async () => {
  const review = { name: 'Ann', rating: 50, review: 'Nice', timestamp: '2024-03-05 08:41:00', device_id: 'x' }
  await stage.services.answer({ path: 'review.php', body: [review] })
  const player = await stage.player('wrenfold-content')
  const { page } = player
  await player.open('Pictures')
  const cover = page.locator('.cover')
  const inTheMiddle = () =>
    page.evaluate(() => (document.elementFromPoint(innerWidth / 2, 380) as HTMLImageElement).alt)
  expect(await inTheMiddle()).toBe('First loaves')
  await player.swipe(cover, 'left')
  await expect.poll(inTheMiddle).not.toBe('First loaves')
  expect(await cover.locator('img').count()).toBeLessThan(9)

  await player.open('More', 'All pictures')
  await page.getByRole('button', { name: 'First loaves' }).first().tap()
  await page.locator('#gallery_rating_9002').tap()
  await page.getByText('Nice').waitFor()
  await player.back()
  const photos = page.getByRole('dialog', { name: 'Photos' })
  await photos.locator('.rating_10').nth(4).waitFor()
  await photos.getByRole('img', { name: 'First loaves' }).tap()
  await photos.waitFor({ state: 'hidden' })
  await player.back()
  await player.open('More', 'All pictures')
  await page.getByRole('button', { name: 'First loaves' }).first().tap()
  await page.locator('#gallery_rating_9002').locator('.rating_10').nth(4).waitFor()
})

test('settings reach the server, and the position can be turned off', async () => {
  const context = await stage.browser.newContext({
    userAgent: agents.Android,
    viewport: { width: 375, height: 667 },
    hasTouch: true,
    isMobile: true,
    permissions: ['geolocation'],
    geolocation: { latitude: 51.5, longitude: -0.1 },
  })
  const player = await stage.player({ context, tabs: [{ tab_id: '1', name: 'blobview' }] })
  const { page } = player
  await page.evaluate(() => Object.assign(globalThis, { device_token: 'token' }))
  await page.getByRole('button', { name: 'About' }).tap()
  await page.getByRole('button', { name: 'Preferences' }).tap()
  const place = page.locator('.userLocationMessage', { hasText: 'Little Harrowby' })
  await page.getByLabel('Local Area Announcements').tap()
  await expect
    .poll(async () => (await stage.services.requests('preferences.php')).map(({ query }) => query))
    .toMatchObject([
      { a: 'get', pushToken: 'token', notificationOptOut: '0' },
      { a: 'update', notificationOptOut: '2' },
    ])

  await place.waitFor()
  await page.getByRole('button', { name: 'Disable Location Services' }).tap()
  await page.getByText('Location Not Available').waitFor()
  await page.getByRole('button', { name: 'Enable Location Services' }).tap()
  await place.waitFor()
  await player.back()
})

const tides = '{{services}}/../outside/tides.html'

test('a browser shows web pages in their tab, over the app or outside it', async () => {
  const page = (tab_id: string, label: string, mode_webapp: string) => {
    return { tab_id, name: 'webview', label, url: tides, mode_webapp, childbrowser: 'true' }
  }
  const player = await stage.player({
    tabs: [page('1', 'In', 'inline'), page('2', 'Over', 'overlay'), page('3', 'Out', 'external')],
  })
  await player.open('In')
  const text = player.page.frameLocator('iframe:visible').getByText('harbour master')
  await text.waitFor()
  await player.page.getByRole('tab', { name: 'Over' }).tap()
  await text.waitFor()
  await player.page.getByRole('button', { name: 'Done' }).tap()
  // Below a page over the app, the bar has gone back to the first tab.
  await player.page.getByRole('tab', { name: 'Home', selected: true }).waitFor()
  await player.open('Out')
  const opened = player.page.waitForEvent('popup')
  await player.page.getByRole('button', { name: 'Open In Browser' }).tap()
  await (await opened).getByText('harbour master').waitFor()
})

test('the phone’s browser lies over a web page tab, and nowhere else', async () => {
  const lockedTab = { tab_id: '2', name: 'webview', label: 'Members', url: tides, tab_locked: '1' }
  const player = await stage.player('wrenfold-side', {
    phone: 'iOS',
    tabs: [
      { tab_id: '1', name: 'webview', label: 'Tides', url: tides },
      { ...lockedTab, browserType: '_overlay' },
    ],
  })
  const calls = () =>
    player.page.evaluate(() => {
      const names = fakePhone!.calls.map(([name, , options]) => [name, (options as { mode?: string })?.mode])
      fakePhone!.calls.length = 0
      return names.filter(([name]) => name?.startsWith('childBrowser')).map((call) => call.join(' ').trim())
    })
  const burger = player.page.locator('.button-burger:visible').last()
  await player.open('Tides')
  await calls()
  await burger.tap()
  await expect.poll(calls).toEqual(['childBrowser.close'])
  // Beside the menu, once it has slid in.
  await player.page.waitForTimeout(600)
  await player.page.touchscreen.tap(360, 400)
  await expect.poll(calls).toEqual(['childBrowser.showWebPage _inline'])

  await burger.tap()
  await player.page.getByText('Members').tap()
  await player.page.getByLabel('Username').waitFor()
  await calls()
  await player.logIn()
  await expect.poll(calls).toEqual(['childBrowser.showWebPage _overlay'])
  // What becomes known of the user brings no other page in its place.
  await player.page.waitForTimeout(500)
  expect(await calls()).toEqual([])
})

test('no login lies under a web page, and who leaves it finds that page again', async () => {
  const player = await stage.player({
    phone: 'iOS',
    tabs: [
      { tab_id: '1', name: 'tier', label: 'Harbour' },
      { tab_id: '2', name: 'webview', label: 'Tides', url: tides, tab_parent_id: '1' },
      { tab_id: '3', name: 'blobview', label: 'Club', tab_locked: '1' },
    ],
  })
  const lastCall = () =>
    player.page.evaluate(() => fakePhone!.calls.findLast(([name]) => name.startsWith('childBrowser'))?.[0])
  await player.open('Harbour', 'Tides')
  await player.page.getByRole('tab', { name: 'Club' }).tap()
  await player.page.getByLabel('Username').waitFor()
  await expect.poll(lastCall).toBe('childBrowser.close')
  await player.back()
  await expect.poll(lastCall).toBe('childBrowser.showWebPage')
})

test('a web page goes with its tab, also when the phone tells late that the one before has closed', async () => {
  const { tabs } = await stage.services.document('wrenfold-side', 'tabs')
  const page = (tab_id: string, label: string) => ({
    tab_id,
    name: 'webview',
    label,
    url: `${tides}#${label}`,
  })
  const player = await stage.player('wrenfold-side', {
    phone: 'iOS',
    tabs: [page('1', 'Tides'), page('2', 'Buses'), ...tabs],
  })
  const calls = () => player.page.evaluate(() => fakePhone!.calls.map(([name]) => name))
  const burger = player.page.locator('.button-burger:visible').last()
  // The app begins with its first tab.
  await expect.poll(calls).toEqual(['childBrowser.showWebPage'])
  await burger.tap()
  await player.page.getByText('Buses', { exact: true }).last().tap()
  await expect
    .poll(calls)
    .toEqual(['childBrowser.showWebPage', 'childBrowser.close', 'childBrowser.showWebPage'])
  await player.page.waitForTimeout(1000)
  await burger.tap()
  await expect.poll(async () => (await calls()).at(-1)).toBe('childBrowser.close')
})

test('a page in its tab never lies over a web page tab that opens outside the app', async () => {
  const tab = { name: 'webview', url: tides }
  const { page } = await stage.player({
    phone: 'iOS',
    tabs: [
      { ...tab, tab_id: '1', label: 'In' },
      { ...tab, tab_id: '2', label: 'Out', browserType: '_external' },
    ],
  })
  const isOpen = () => page.evaluate('vl.native.browser.isOpen')
  await page.evaluate(
    `vl.login.userSession.doLogin({ username: 'ann@wrenfold.example', password: 'teacake' })`,
  )
  await page.getByRole('tab', { name: 'In' }).tap()
  await expect.poll(isOpen).toBe(true)
  await page.getByRole('tab', { name: 'Out' }).tap()
  await page.getByRole('button', { name: 'Open In Browser' }).waitFor()
  expect(await isOpen()).toBe(false)
})

test('chosen topics reach the owner, and are read again without a connection', async () => {
  const player = await stage.player('wrenfold-content')
  const { page } = player
  await player.open('More', 'Your tips')
  await page.getByRole('button', { name: 'Save' }).tap()
  await page.getByText('Initially, select items').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await page.getByText('Baking at home').tap()
  await page.getByText('Tea', { exact: true }).tap()
  await page.getByRole('button', { name: 'Save' }).tap()
  const rows = page.getByRole('region', { name: 'Your tips' }).locator('.x-list-row')
  await expect.poll(() => rows.allInnerTexts()).toEqual(['Tea', 'Baking at home'])
  const [sent] = await stage.services.requests('sendPrefs.php')
  expect(sent?.query).toMatchObject({
    tab_id: '2050',
    user_id: 'null',
    device_token: 'null',
    items: '65,66,',
  })

  await rows.first().tap()
  await page.getByText('Warm the pot first').waitFor()
  await stage.services.answer({
    path: 'getDynContent.php',
    body: { content: [{ content_blob: 'Use a lid.' }] },
  })
  await player.swipe(page.locator('.dynamic_results'), 'down')
  await page.getByText('Use a lid').waitFor()

  await player.offline()
  await player.back()
  await rows.last().tap()
  await page.getByText('[132]').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await rows.first().tap()
  await page.getByText('Use a lid').waitFor()
})
