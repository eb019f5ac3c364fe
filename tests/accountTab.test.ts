import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

async function logInToAccount(player: Player): Promise<void> {
  const { page } = player
  await player.open('Account')
  await page.getByRole('button', { name: 'Login' }).tap()
  await page.getByLabel('Email').fill('ann@wrenfold.example')
  await page.getByLabel('Password', { exact: true }).fill('teacake')
  await page.getByRole('button', { name: 'Login' }).last().tap()
  await page.getByText('3 Lock Cottages').waitFor()
}

test('a visitor registers at a locked tab and is let in', async () => {
  const player = await stage.player('wrenfold-account', { userAgent: agents.Android })
  const { page } = player
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Regulars').tap()
  const register = page.getByRole('button', { name: 'Create An Account' })
  await register.tap()
  const email = page.getByRole('textbox', { name: 'E-mail' })
  const password = page.getByLabel('Password*')
  await email.waitFor()
  await player.phoneBack()
  // By its role a field counts as gone as soon as its page begins to slide away.
  await password.waitFor({ state: 'detached' })
  await register.tap()
  await page.getByRole('textbox', { name: 'Name*', exact: true }).fill('Cora Finch')
  await email.fill('cora@x.test')
  await password.fill('bun')
  await page.getByRole('button', { name: 'Join' }).tap()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await page.getByText('This week’s code').waitFor()
  expect(await page.getByText('Logout').count()).toBe(1)
})

test('an account that was created without a login behind it is logged in to, not created again', async () => {
  const player = await stage.player('wrenfold-account')
  const { page } = player
  await player.open('Account')
  await page.evaluate(
    "vl.userAddresses.setPrimaryDeliveryAddress({ type: 'delivery', line1: '3 Lock Cottages', postal_code: 'WR1 2AB' })",
  )
  await stage.services.answer({ path: 'submitLogin.php', status: 500, times: 1 })
  const email = page.getByLabel('Email')
  await email.fill('dora@x.test')
  const passwords = page.locator('input[type=password]:visible')
  await passwords.first().fill('bun')
  await passwords.last().fill('bun')
  await page.getByRole('button', { name: 'Create Account' }).tap()
  await page.getByText('Could not complete the login at this time.').waitFor()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  expect(await page.getByRole('button', { name: 'Create Account' }).isVisible()).toBe(false)
  expect(await email.inputValue()).toBe('dora@x.test')
  await passwords.first().fill('bun')
  await page.getByRole('button', { name: 'Login', exact: true }).last().tap()
  await page.getByRole('radio', { name: 'History' }).waitFor({ state: 'attached' })
})

test('a registration form that can’t be had leaves its button alive', async () => {
  const player = await stage.player('wrenfold-account')
  const { page } = player
  await player.offline()
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Regulars').tap()
  const register = page.getByRole('button', { name: 'Create An Account' })
  await register.tap()
  await page.getByText('Connection Error').waitFor()
  await page.getByRole('button', { name: 'OK', exact: true }).tap()
  await player.online()
  await register.tap()
  await page.getByRole('textbox', { name: 'E-mail' }).waitFor()
})

test('a user changes the details, orders a past order again and logs out', async () => {
  const player = await stage.player('wrenfold-account')
  const { page } = player
  await logInToAccount(player)

  await page.getByLabel('Phone').fill('01632 960555')
  await player.accountPage('History')
  await page.getByText('Account updated.').waitFor()
  const soup = page.getByText('Takeaway Order - £11.00')
  await soup.tap()
  await page.getByText('No bowl lids, please').waitFor()
  await expect.poll(() => player.title()).toBe('Takeaway')
  expect(await page.getByText('set as complete').isVisible()).toBe(false)
  await player.back()
  await page.getByRole('button', { name: 'Order', exact: true }).first().tap()
  await page.getByText('Added To Order').waitFor()
  await page.getByRole('tab', { name: /^Order/ }).tap()
  await page.getByText('Roast tomato soup').waitFor()

  await player.open('Account')
  await player.offline()
  await player.accountPage('Details')
  expect(await page.getByLabel('Phone').inputValue()).toBe('01632 960555')
  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Logout').tap()
  await page.getByRole('button', { name: 'Yes' }).tap()
  await player.open('Account')
  await page.getByRole('button', { name: 'Create Account' }).waitFor()
  expect(await page.getByLabel('Phone').inputValue()).toBe('')
})

test('details that wait for a new token don’t open over another tab', async () => {
  const player = await stage.player('wrenfold-account')
  const { page } = player
  await logInToAccount(player)
  await player.accountPage('History')
  const order = page.getByText('Takeaway Order - £11.00')
  await order.waitFor()
  await page.evaluate("vl.login.userSession._applySession({ userAccessTokenExpiry: '2020-01-01T00:00:00Z' })")
  const answer = await player.holdBack('login/refreshAccessToken.php')
  await order.tap()
  await page.getByRole('tab', { name: 'Home' }).tap({ force: true })
  answer()
  await page.getByText('No bowl lids, please').waitFor()
  expect(await page.getByRole('tab', { name: 'Account' }).getAttribute('aria-selected')).toBe('true')
})

test('customers sign in with the PIN that the business has sent them', async () => {
  const player = await stage.player('wrenfold-customers')
  const { page } = player
  const button = (name: string) => page.getByRole('button', { name })
  await page.getByRole('textbox', { name: 'E-mail' }).fill('nobody@x.test')
  await button('Get PIN').tap()
  await page.getByText('There is no user registered').waitFor()
  await page.getByRole('textbox', { name: 'E-mail' }).fill('ann@wrenfold.example')
  await button('Get PIN').tap()
  await page.getByRole('textbox', { name: 'PIN' }).fill('1111')
  await button('Verify PIN').tap()
  await page.getByText('There was an issue').waitFor()
  await page.getByRole('textbox', { name: 'PIN' }).fill('2468')
  await button('Verify PIN').tap()
  await player.open('Find us')
  expect(Number(await page.evaluate('vl.login.userSession.getUserId()'))).toBe(41)
  const asked = async () => (await stage.services.requests('getUserAddresses.php')).length
  await expect.poll(asked).toBe(1)
})

/** A tab that a service outside the builder's keeps. */
const diary = () => ({
  tab_id: '1',
  name: 'blobview',
  label: 'Diary',
  tab_blob: 'Sourdough in',
  login_api: JSON.stringify({
    url: `${stage.services.address}/outside/login`,
    params: { user: { type: 'field', value: 'user' }, pass: { type: 'field', value: 'pass' } },
  }),
})

test('a tab with a login of its own opens after it, and home without it', async () => {
  const player = await stage.player({ tabs: [diary()], userAgent: agents.Android })
  const { page } = player
  const isSelected = () => page.getByRole('tab', { name: 'Diary' }).getAttribute('aria-selected')
  await page.getByRole('tab', { name: 'Diary' }).tap()
  await page.getByLabel('Username').waitFor()
  await player.phoneBack()
  await page.getByLabel('Username').waitFor({ state: 'detached' })
  expect(await isSelected()).toBe('false')
  await page.getByRole('tab', { name: 'Diary' }).tap()
  await player.logIn('teacake', 'ann')
  await page.getByLabel('Username').waitFor({ state: 'detached' })
  await page.reload()
  await player.ready()
  await page.getByRole('tab', { name: 'Home' }).tap()
  await page.getByRole('tab', { name: 'Diary' }).tap()
  await page.waitForTimeout(500)
  expect(await page.getByLabel('Username').count()).toBe(0)
})

test('a tab’s own login stays with its tab, and behind the login of the app', async () => {
  const home = { tab_id: '2', name: 'index', label: 'Home', tab_locked: '1' }
  const list = { tab_id: '3', name: 'tier', label: 'List' }
  const news = {
    tab_id: '4',
    name: 'blobview',
    label: 'News',
    tab_blob: 'Late on Friday',
    tab_parent_id: '3',
  }
  const player = await stage.player({ tabs: [diary(), home, list, news] })
  const { page } = player
  const username = page.getByLabel('Username')
  await player.logIn()
  await username.waitFor({ state: 'detached' })
  await player.open('Diary')
  await username.fill('ann')
  // A message of the business, say.
  await page.evaluate('changetotab(4)')
  await username.waitFor({ state: 'detached' })
  expect(await player.title()).toBe('News')
  await player.back()
  await username.fill('ann')
  await page.evaluate('changetotab(1)')
  await page.waitForTimeout(500)
  expect(await username.inputValue()).toBe('ann')
  await player.logIn('teacake', 'ann')
  await username.waitFor({ state: 'detached' })

  await page.evaluate("logout_clear_list('yes')")
  await page.getByRole('button', { name: 'Create An Account' }).waitFor()
  await page.waitForTimeout(500)
  await player.logIn()
  await page.getByRole('tab', { name: 'Home', selected: true }).waitFor()
  // That of the app goes with a transition; the tab's own would stay.
  await expect.poll(() => username.filter({ visible: true }).count()).toBe(0)
})

test.each(['tabbar', 'side'])(
  'with %s navigation a tab whose login can’t be had is not left open',
  async (navigation_type) => {
    const tabs = [
      { tab_id: '2', name: 'blobview', label: 'Diary', tab_blob: 'Sourdough in', login_api: '{}' },
      ...['3', '4', '5', '6'].map((tab_id) => ({ tab_id, name: 'blobview', label: `Page ${tab_id}` })),
      { tab_id: '7', name: 'blobview', label: 'Notes', tab_blob: 'Rye in', login_api: '{}' },
    ]
    const { page } = await stage.player({ tabs, appearance: { navigation_type } })
    await page.route('**/assets/tabLoginForm*', (route) => route.abort())
    // One of them is a card on the bar, the other a page over the first screen.
    for (const [road, text] of [
      ['changetotab(2)', 'Sourdough in'],
      ['showWidgetById(7)', 'Rye in'],
    ] as const) {
      await page.evaluate(road)
      const box = page.getByText('Connection Error')
      await box.waitFor()
      await page.getByRole('button', { name: 'OK', exact: true }).tap()
      await box.waitFor({ state: 'detached' })
      await expect.poll(() => page.getByText(text).filter({ visible: true }).count()).toBe(0)
    }
  },
)
