import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setStage } from './harness.ts'

const stage = setStage()

async function openRegularsCorner(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Regulars’ corner').first().tap()
}

test('a locked tab opens after a login that lasts until the logout', async () => {
  // The access token has expired when it arrives.
  await stage.services.rules({ accessSeconds: 0 })
  const player = await stage.player()
  const { page } = player
  const members = page.getByText('This month’s treat')
  await openRegularsCorner(page)
  await player.logIn('scone')
  await page.getByText('Invalid credentials!').waitFor()
  await player.picture('login-refused')
  expect(await members.isVisible()).toBe(false)
  await player.logIn()
  await members.waitFor()

  await stage.services.rules({ accessSeconds: 3600 })
  await page.reload()
  await player.ready()
  // It comes back to the page that was open.
  await members.waitFor()
  await expect.poll(() => stage.services.requests('refreshAccessToken.php')).not.toHaveLength(0)

  await player.back()
  await page.getByText('Logout').tap()
  await page.getByRole('button', { name: 'Yes' }).tap()
  await page.reload()
  await player.ready()
  await openRegularsCorner(page)
  await page.getByLabel('Username').waitFor()
  expect(await members.isVisible()).toBe(false)
})

test('account details that arrive after the logout are not kept', async () => {
  const player = await stage.player()
  const { page } = player
  await stage.services.answer({ path: 'getUserAccountDetails.php', delay: 2000 })
  await openRegularsCorner(page)
  const details = page.waitForResponse(/getUserAccountDetails/)
  await player.logIn()
  await expect.poll(() => stage.services.requests('getUserAccountDetails.php')).toHaveLength(1)
  await page.evaluate("logout_clear_list('yes')")
  await (await details).finished()
  await page.waitForTimeout(200)
  expect(await page.evaluate("vl.storage.local.getItem('user_email')")).toBeNull()
})

test('nothing of a locked app can be used without a login, also after a logout', async () => {
  const player = await stage.player('wrenfold-locked')
  const { page } = player
  const username = page.getByLabel('Username')
  await username.waitFor()
  expect(await page.getByRole('button', { name: 'Back' }).count()).toBe(0)
  await player.logIn()
  await username.waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Logout').tap()
  await page.getByRole('button', { name: 'Yes' }).tap()
  await username.waitFor()
})

test('a login that cannot be completed says so and keeps what was typed', async () => {
  const player = await stage.player()
  const { page } = player
  await stage.services.answer({ path: 'submitLogin.php', drop: true })
  await openRegularsCorner(page)
  await player.logIn()
  await page.getByText('Could not complete the login at this time.').waitFor()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  expect(await page.getByLabel('Username').inputValue()).toBe('ann@wrenfold.example')
  await player.back()
  await page.getByText('Allergens').tap()
  await page.getByRole('heading', { name: 'Allergens' }).first().waitFor()
})

test('a locked tab on the bar stays closed without a login, also when a program opens it', async () => {
  const player = await stage.player({
    tabs: [{ tab_id: '104', name: 'about', label: 'Find us', tab_locked: '1' }],
  })
  const { page } = player
  const tab = page.getByRole('tab', { name: 'Find us' })
  const isSelected = () => tab.getAttribute('aria-selected')
  const username = page.getByLabel('Username')

  await tab.tap()
  await username.waitFor()
  // A notification, for instance. The switch goes on behind the login, which comes once more for it.
  await page.evaluate(() => (globalThis as unknown as { changetotab(id: string): void }).changetotab('104'))
  await expect.poll(isSelected).toBe('true')
  await player.back()
  await player.back()
  await username.waitFor({ state: 'detached' })
  expect(await isSelected()).toBe('false')

  await tab.tap()
  await player.logIn()
  await expect.poll(isSelected).toBe('true')
})

test('no way round leads to a locked tab', async () => {
  const { tabs } = await stage.services.document('wrenfold', 'tabs')
  const locked = ['104', '108', '131']
  const lockNow = () =>
    stage.services.change('wrenfold', {
      tabs: tabs.map((tab) => (locked.includes(tab.tab_id) ? { ...tab, tab_locked: '1' } : tab)),
    })
  // The app as a whole asks for no login then: each tab must do so by itself.
  const player = await stage.player({ about: { app_locked: '1' } })
  const { page } = player
  const username = page.getByLabel('Username')
  const refused = async () => {
    await username.waitFor()
    await player.back()
    await username.waitFor({ state: 'detached' })
    expect(
      await page
        .getByText(/Towpath Row|This month’s treat|twenty seats/)
        .filter({ visible: true })
        .count(),
    ).toBe(0)
  }

  await page.getByRole('tab', { name: 'What’s on' }).tap()
  await lockNow()
  await page.evaluate('getJsonTabInfo()')
  await expect.poll(() => page.evaluate('Number(getBlobTabByTabId(131).tab_locked)')).toBe(1)
  // The list is older than the lock.
  await page.getByText('Supper by the water').tap()
  await refused()
  await page.getByRole('tab', { name: 'Find us' }).tap()
  await refused()
  // A tab of the bar, opened over the current screen.
  for (const call of [
    'showWidgetById(104)',
    'selectTab(104)',
    "contentActions.do({ type: 'open_tab', tab_id: 108 })",
  ]) {
    await page.evaluate(call)
    await refused()
  }
})

test('a logout in another tab of the browser closes what is locked', async () => {
  const player = await stage.player()
  const { page } = player
  await page.evaluate('changetotab(108)')
  await player.logIn()
  const members = page.getByText('This month’s treat')
  await members.waitFor()
  const second = await stage.player('wrenfold', { context: player.context })
  await second.page.evaluate("logout_clear_list('yes')")
  await members.waitFor({ state: 'hidden' })
  await second.page.getByText('This month’s treat').waitFor({ state: 'hidden' })
  expect(await page.getByLabel('Username').count()).toBe(0)
})

test('in side navigation a quick logout leaves the locked page', async () => {
  const player = await stage.player('wrenfold-side')
  const { page } = player
  const menu = page.locator('.button-burger:visible')
  await menu.tap()
  await page.getByText('Regulars’ corner').tap()
  await player.back()
  // Not opened, so nothing to come back to.
  await page.reload()
  await page.getByRole('region', { name: 'Home' }).waitFor()
  await page.locator('.button-burger:visible').tap()
  await page.getByText('Regulars’ corner').tap()
  await player.logIn()
  const members = page.getByText('This month’s treat')
  await members.waitFor()
  await page.waitForTimeout(1000)
  await page.locator('.button-burger:visible').last().tap()
  await page.getByText('Logout').tap()
  await page.getByRole('button', { name: 'Yes' }).tap()
  await members.waitFor({ state: 'hidden' })
})
