import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true })
const shows = ({ page }: Player, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).last().waitFor()
const rows = ({ page }: Player) => page.locator('.x-list-row:visible')

test('the owner opens an app, looks after it, and leaves it with a long press', async () => {
  const player = await stage.player('wrenfold-messages')
  const { page } = player
  const logIn = async (name: string, password: string) => {
    await page.getByLabel('Username:').fill(name)
    await page.getByLabel('Password:').fill(password)
    await button(player, 'Login').tap()
  }
  const stored = () =>
    page.evaluate(() => Object.keys(localStorage).filter((key) => key.endsWith('changer_appcode')))
  await player.open('Your Apps')
  await logIn('owner@wrenfold.example', 'wrong')
  await shows(player, 'Invalid credentials!')
  await button(player, 'OK').tap()
  expect(await stored()).toEqual([])

  await logIn('owner@wrenfold.example', 'kettle')
  await Promise.all([page.waitForEvent('load'), rows(player).filter({ hasText: 'wrenfold-events' }).tap()])
  await player.ready()
  await player.open('Orders')
  await shows(player, 'Ann Lee')
  const lists = await stage.services.requests('userActions.php')
  expect(lists.at(-1)?.form).toMatchObject({ appcode: 'wrenfold-events', action: 'get_many_user_actions' })
  expect(await stored()).toHaveLength(1)

  const client = await player.context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...heights: number[]) =>
    client.send('Input.dispatchTouchEvent', { type, touchPoints: heights.map((y) => ({ x: 180, y })) })
  // Who scrolls slowly stays.
  await touch('touchStart', 400)
  await touch('touchMove', 300)
  await page.waitForTimeout(3500)
  await touch('touchEnd')
  expect(await stored()).toHaveLength(1)
  await touch('touchStart', 400)
  await page.waitForEvent('load')
  await touch('touchEnd')
  await player.ready()
  await player.open('Your Apps')
  expect(await stored()).toEqual([])
})

test('from an opened app the way leads on to any other, and to one seen before', async () => {
  const player = await stage.player('wrenfold-messages')
  const { page } = player
  const played = () => page.evaluate(() => (globalThis as unknown as { appcode: string }).appcode)
  for (const appcode of ['wrenfold-messages-side', 'wrenfold-messages', 'wrenfold-messages-side']) {
    await player.open('Your Apps')
    await page.getByLabel('Username:').fill(appcode)
    await Promise.all([page.waitForEvent('load'), button(player, 'Login').tap()])
    await player.ready()
    expect(await played()).toBe(appcode)
    await button(player, 'OK').tap()
  }
})

test('a link with a login that works once opens the tools, and no longer holds it', async () => {
  const player = await stage.player('wrenfold-messages', { address: '#crm=wrenfold|once', ready: false })
  await player.page.getByRole('tab', { name: 'Orders' }).waitFor()
  expect(decodeURIComponent(player.page.url())).not.toContain('once')
  expect((await stage.services.requests('getAppAuth.php')).length).toBe(1)
})

test('an order is marked as done, unless the service does not hear of it', async () => {
  const player = await stage.player('wrenfold-owner')
  const done = rows(player).filter({ hasText: 'Ann Lee' }).getByRole('img', { name: 'Complete' })
  await player.open('Orders')
  const acts = 'formaction="https://evil.example" form="f" onclick="hacked()"'
  const body = `<form id="f"></form><button class="action_blob_complete" ${acts}>Tap here to set as complete</button>`
  await stage.services.answer({ path: 'getAction.php', times: 1, body })
  await rows(player).filter({ hasText: 'Ann Lee' }).tap()
  await button(player, 'Tap here to set as complete').waitFor()
  expect(await player.page.locator('form#f, [formaction], [form], [onclick]').count()).toBe(0)
  await stage.services.answer({ path: 'getAction.php', status: 500, delay: 300 })
  await button(player, 'Tap here to set as complete').tap()
  await button(player, 'Complete').waitFor()
  await button(player, 'Tap here to set as complete').waitFor()
  await stage.services.restore('getAction.php')
  await button(player, 'Tap here to set as complete').tap()
  await player.back()
  expect(await done.isVisible()).toBe(true)
  const changes = (await stage.services.requests('getAction.php')).map(({ form }) => form.completed)
  expect(changes).toEqual(['fetching', 'true', 'true'])
})

test('the chart shows the last two weeks, and only the newest span that was asked for', async () => {
  const player = await stage.player('wrenfold-owner')
  const { page } = player
  await player.open('Figures')
  await shows(player, 'Views')
  expect(await page.locator('.user_chart circle').count()).toBe(30)

  const old = { path: 'getAnalytics.php', times: 1, delay: 800, body: [{ name: 'old', Old: 1 }] }
  await stage.services.answer(old)
  await button(player, 'View').tap()
  await button(player, 'View').tap()
  await shows(player, 'Views')
  await page.waitForTimeout(1000)
  expect(await page.getByText('Old', { exact: true }).count()).toBe(0)

  await stage.services.answer({ path: 'getAnalytics.php', times: 1, body: [] })
  await button(player, 'View').tap()
  await shows(player, 'No data please check dates')
  await player.offline()
  await button(player, 'View').tap()
  await shows(player, 'No data availible.')
})

test('a customer is found among ten thousand', async () => {
  const player = await stage.player('wrenfold-owner')
  await player.open('Customers')
  await shows(player, 'Ann Lee')
  await player.page.getByPlaceholder('Search').filter({ visible: true }).fill('judd 9999')
  await expect.poll(() => rows(player).count()).toBe(1)
  await rows(player).tap()
  await expect.poll(() => player.title()).toBe('Iris Judd 9999')
})

test('a push goes to the phones around a postcode, and to nobody when that is unknown', async () => {
  const player = await stage.player('wrenfold-owner')
  const { page } = player
  await player.open('Push')
  await button(player, 'Submit').tap()
  await shows(player, 'Please add a message.')
  await button(player, 'OK').tap()
  await page.getByLabel('Message').fill('Soup is ready')
  await page.getByLabel('Postcode/Zip code').fill('XX1 1XX')
  await button(player, 'Submit').tap()
  await page.getByText('This postcode could not be found').waitFor()
  // The box before may still be fading.
  await button(player, 'OK').last().tap()
  await page.getByLabel('Postcode/Zip code').fill('HY4 2WL')
  await page.getByText('Recurring').tap()
  await page.getByLabel('Friday').check()
  await page.getByText('Now', { exact: true }).tap()
  expect(await page.getByLabel('Friday').isVisible()).toBe(false)
  await button(player, 'Submit').tap()
  await shows(player, 'Push Scheduled')
  await button(player, 'OK').tap()
  expect(await page.getByLabel('Message').inputValue()).toBe('')
  const pushes = await stage.services.requests('doAdvPUSH.php')
  expect(pushes.map(({ form }) => form)).toEqual([
    expect.objectContaining({ message: 'Soup is ready', now: 'now', location: 'on' }),
  ])
})
