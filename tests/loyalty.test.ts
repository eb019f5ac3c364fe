import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { agents, setStage, type Player, type PlayerOptions } from './harness.ts'

const stage = setStage()

async function tap(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).filter({ visible: true }).last().tap()
}

async function dismiss(page: Page, message: string, button = 'OK'): Promise<void> {
  await page.getByRole('alertdialog').getByText(message).waitFor()
  await tap(page, button)
  await page.locator('.x-messagebox').waitFor({ state: 'detached' })
}

async function openRewards(app: string, options?: PlayerOptions): Promise<Player> {
  const player = await stage.player(app, options)
  await player.context.grantPermissions(['geolocation'])
  await player.context.setGeolocation({ latitude: 51.5, longitude: -1.25 })
  await player.open('Rewards')
  return player
}

/** The points in the head of the tab in front. */
function points({ page }: Player): Promise<string> {
  return page.locator('.points_total:visible').last().innerText()
}

async function shows(player: Player, total: string): Promise<void> {
  await expect.poll(() => points(player)).toBe(total)
}

test('a customer checks in, and staff redeem an offer with their code', async () => {
  const player = await openRewards('wrenfold-loyalty', { userAgent: agents.Android })
  const { page } = player
  await tap(page, 'Check In')
  await dismiss(page, '+10 Points', 'Skip')
  await shows(player, '170')
  const [, visit] = await stage.services.requests('loyaltyData.php')
  expect(visit?.query).toMatchObject({ latitude: '51.5', longitude: '-1.25' })

  await page.getByText('A slice of cake').tap()
  await page.waitForTimeout(600)
  await tap(page, 'Redeem')
  await page.waitForTimeout(600)
  await page.getByLabel('Password').fill('1234')
  await tap(page, 'Redeem')
  await dismiss(page, 'Invalid password, please try again!')
  await page.getByLabel('Password').fill('4321')
  await page.getByLabel('Password').press('Enter')
  await dismiss(page, '120 Points')
  await shows(player, '50')
  await expect.poll(() => player.title()).toBe('Wrenfold Café')

  // What the totals don't cover any more has no way to be redeemed.
  await page.getByText('A coffee on the house').tap()
  await page.getByText('Expires: On going').waitFor()
  expect(await page.locator('[id^="redeem-offer-"]').count()).toBe(0)
  await player.phoneBack()
  await page.getByText('Expires: On going').waitFor({ state: 'detached' })
})

test('without a connection staff redeem all the same, and the server hears of it once', async () => {
  const player = await openRewards('wrenfold-loyalty')
  const { page } = player
  await player.offline()
  const redeem = async (amount: string) => {
    await tap(page, 'Redeem')
    await page.waitForTimeout(600)
    await page.getByLabel('Points', { exact: true }).fill(amount)
    await page.getByLabel('Password').fill('4321')
    await tap(page, 'Redeem')
  }
  await redeem('-5')
  await dismiss(page, 'Please check the redeem values and try again.')
  await player.back()
  await redeem('30')
  await dismiss(page, '30 Points')
  await shows(player, '130')
  await redeem('1,000')
  await dismiss(page, 'More Points are required')
  await player.back()
  await tap(page, 'Check In')
  await dismiss(page, 'No data connection, your request will be delivered later')

  // The app was closed meanwhile.
  await player.online()
  await page.reload()
  await player.ready()
  await player.open('Rewards')
  await shows(player, '130')
  await player.swipe(page.locator('.loyalty_offers:visible'), 'down')
  await expect.poll(async () => (await stage.services.requests('loyaltyData.php')).length).toBeGreaterThan(4)
  await shows(player, '130')
  const sent = (await stage.services.requests('loyaltyData.php')).filter(({ query }) => query.offlineredeem)
  expect(sent.map(({ query }) => query.offlineredeem)).toEqual([
    '[{"points":"30","checkins":0,"qrscans":0,"offer":""}]',
  ])
})

test('two windows of one browser hand in what waits only once', async () => {
  const waiting = [{ points: '30', checkins: 0, qrscans: 0, offer: '' }]
  const record = { loyalty_tab_id: '2601', loyalty_tab_info: { offlineReedenPoints: waiting } }
  const first = await stage.player('wrenfold-loyalty')
  await first.page.evaluate(
    (records) => localStorage.setItem('app_wrenfold-loyalty_loyalty', records),
    JSON.stringify([record]),
  )
  await stage.services.answer({ path: 'loyaltyData.php', delay: 1500 })
  await Promise.all([
    first.page.reload(),
    stage.player('wrenfold-loyalty', { context: first.context, ready: false }),
  ])
  await first.ready()
  await first.open('Rewards')
  await shows(first, '130')
  const asked = async () => (await stage.services.requests('loyaltyData.php')).map(({ query }) => query)
  await expect.poll(async () => (await asked()).length).toBeGreaterThan(2)
  expect((await asked()).filter(({ offlineredeem }) => offlineredeem)).toHaveLength(1)
})

test('a code for staff asks for theirs until it is right or called off', async () => {
  const settings = { DEBUG_LOYALTY_MOD: true, DEBUG_LOYALTY_SCAN_TEXT: 'wrenfold:table' }
  const player = await openRewards('wrenfold-loyalty-side', { phone: 'Android', settings })
  const { page } = player
  const enter = async (code: string, button = 'OK') => {
    await page.getByPlaceholder('Enter password...').fill(code)
    await tap(page, button)
  }
  await tap(page, 'Scan QR')
  await enter('1')
  await dismiss(page, 'That code is not right.')
  await tap(page, 'Scan QR')
  await enter('', 'Cancel')
  await page.locator('.x-messagebox').waitFor({ state: 'detached' })
  await tap(page, 'Scan QR')
  await enter('4321')
  await dismiss(page, '+1 QR Scan', 'Skip')
  await shows(player, '220')
})

test('the account page opens the tab, and shows the new points afterwards', async () => {
  const player = await stage.player('wrenfold-loyalty')
  const { page } = player
  await player.open('Account')
  await player.accountPage('Loyalty')
  await page.getByText('160 points').waitFor()
  await tap(page, 'Open')
  await page.waitForTimeout(600)
  await tap(page, 'Redeem')
  await page.waitForTimeout(600)
  await page.getByText('Award', { exact: true }).tap()
  // Before the 0 that stands there.
  await page.getByLabel('Points', { exact: true }).tap({ position: { x: 2, y: 9 } })
  await page.keyboard.type('40')
  await page.getByLabel('Password').last().fill('4321')
  await tap(page, 'Award')
  await dismiss(page, '+40 Points')
  await shows(player, '200')
  await player.back()
  await page.getByText('200 points').waitFor()
})
