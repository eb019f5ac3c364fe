import { expect, test } from 'vitest'
import { setStage, type Player } from './harness.ts'

const stage = setStage()

const button = ({ page }: Player, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true }).last()
const shows = ({ page }: Player, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).last().waitFor()

/** Taps on rows and buttons of a new screen count only after a while. */
const tapGuard = 1100

/** Logs in as Ann on the account's page. Behind it comes that page or, on the way to an order, the cart. */
async function logInToAccount(player: Player, next = '3 Lock Cottages'): Promise<void> {
  const { page } = player
  await button(player, 'Login').tap()
  await page.getByLabel('Email').fill('ann@wrenfold.example')
  await page.getByLabel('Password', { exact: true }).fill('teacake')
  await button(player, 'Login').tap()
  await shows(player, next)
}

async function tabsOf(...areas: string[]) {
  const lists = await Promise.all(areas.map((area) => stage.services.document(`wrenfold-${area}`, 'tabs')))
  return lists.flatMap(({ tabs }) => tabs).filter(({ name }) => name !== 'index')
}

test('a push leads to an event, which is booked, paid and kept by the account and the phone', async () => {
  const tabs = (await tabsOf('events', 'account')).filter(({ tab_id: id }) => ['2501', '3101'].includes(id))
  const player = await stage.player({
    phone: 'Android',
    tabs,
    before: () => fakePhone!.add({ calendar: { createEvent: null }, push: { init: null } }),
  })
  const { page, services } = player
  await player.open('Account')
  await logInToAccount(player)
  await page.evaluate(() => {
    const { plugins } = globalThis as unknown as {
      plugins: { push: { onNotification(event: object): void } }
    }
    const notification_details = {
      notification_message: 'Two seats left on Friday',
      actions: { openTab: { tab_id: 2501 } },
    }
    plugins.push.onNotification({
      additionalData: { coldstart: false, extras: { velm: { notification_details } } },
    })
  })
  await shows(player, 'Two seats left on Friday')
  await button(player, 'OK').tap()
  await shows(player, 'Supper by the Water')
  await page.waitForTimeout(tapGuard)
  await page.locator('.x-list-row:visible', { hasText: 'Supper by the Water' }).nth(2).tap()
  await button(player, 'Add to calendar').tap()
  await page.locator('.x-mask-loading').waitFor({ state: 'hidden' })

  await button(player, 'Request Booking').tap()
  await page.getByRole('textbox', { name: 'Name*' }).fill('Ann')
  await page.getByRole('textbox', { name: 'E-mail*' }).fill('ann@wrenfold.example')
  await button(player, 'Book').tap()
  await expect.poll(() => phoneCalls(player, 'childBrowser.showWebPage')).toHaveLength(1)
  // Her part in the phone's own browser.
  const [[address]] = (await phoneCalls(player, 'childBrowser.showWebPage')) as [[string]]
  const paypal = await player.context.newPage()
  await paypal.goto(address)
  await paypal.getByRole('link', { name: 'Pay' }).tap()
  await paypal.getByText('Your payment is complete').waitFor()
  await page.evaluate((location) => {
    const { plugins } = globalThis as unknown as {
      plugins: { childBrowser: { onLocationChange(location: string): void; close(): void } }
    }
    plugins.childBrowser.onLocationChange(location)
    plugins.childBrowser.close()
  }, paypal.url())
  await paypal.close()
  await shows(player, 'See you there!')

  await player.open('Account')
  await player.accountPage('History')
  await page.locator('.action_row.action_type_booking').first().getByText('Details').tap()
  await shows(player, 'Supper by the Water, places: 1')
  const [entry] = await phoneCalls(player, 'calendar.createEvent')
  expect(entry?.[0]).toBe('Supper by the Water')
  expect(await services.requests('paypal_request.php')).toHaveLength(1)
})

async function phoneCalls({ page }: Player, wanted: string): Promise<unknown[][]> {
  const calls = await page.evaluate(() => fakePhone!.calls)
  return calls.filter(([name]) => name === wanted).map(([, ...values]) => values)
}

test('credit pays a part of the order, and is gone after PayPal has brought the customer back', async () => {
  const player = await stage.player('wrenfold-payment', { about: { loyalty_percent: '5' } })
  const { page } = player
  await player.open('Account')
  await logInToAccount(player)
  await player.accountPage('Loyalty')
  await shows(player, 'Balance: £3.50')
  await button(player, 'Redeem').tap()
  await button(player, 'Yes').tap()

  await page.evaluate("['5', '5'].forEach((id) => addToCart(id, true))")
  await page.getByRole('tab', { name: /^Order/ }).tap()
  await shows(player, '-£3.50')
  await button(player, 'Checkout').tap()
  await page.getByRole('dialog').locator('.x-list-row').nth(2).tap()
  await shows(player, 'Select A Payment Method')
  await page.waitForTimeout(400)
  await page.locator('.paypal_method_selector').tap()
  await page.getByRole('link', { name: 'Pay' }).tap()
  await player.ready()

  await expect.poll(() => page.evaluate('json_AddedItem.length')).toBe(0)
  await player.open('Account')
  await player.accountPage('Loyalty')
  await shows(player, 'Balance: £0.00')
  await page.reload()
  await player.ready()
  await player.open('Account')
  await player.accountPage('Loyalty')
  await shows(player, 'Balance: £0.00')
})

test('a locked shop, and a cart that needs a customer, go on behind the login', async () => {
  const [shop] = await tabsOf('shop')
  const tabs = [{ ...shop!, tab_locked: '1' }, ...(await tabsOf('ordering'))]
  const player = await stage.player('wrenfold-ordering', { tabs })
  const { page } = player
  await page.getByRole('tab', { name: 'Shop' }).tap()
  await player.logIn()
  await shows(player, 'For the table')

  await page.getByRole('tab', { name: 'More' }).tap()
  await page.getByText('Logout').tap()
  await button(player, 'Yes').tap()
  await page.evaluate("addToCart('5', true)")
  await page.getByRole('tab', { name: /^Order/ }).tap()
  await button(player, 'Checkout').tap()
  await shows(player, 'Please complete your contact information')
  await button(player, 'OK').tap()
  await logInToAccount(player, 'Roast tomato soup')
  await button(player, 'Checkout').tap()
  await shows(player, 'Choose Order Time')
})

test('the owner answers what a form has sent', async () => {
  const tabs = [
    ...(await tabsOf('account', 'messages')).filter(({ tab_id: id }) => ['3101', '3901'].includes(id)),
    {
      tab_id: '1',
      name: 'form',
      label: 'Cakes',
      tab_blob: {
        1: { name: 'wish', type: 'textarea', title: 'Your cake', order: '10', req: true },
        2: { name: 'send', type: 'submitButton', title: 'Ask us', order: '20' },
      },
    },
  ]
  const ann = await stage.player('wrenfold-messages', { tabs })
  await ann.open('Account')
  await logInToAccount(ann)
  await ann.open('Cakes')
  await ann.page.getByLabel('Your cake').fill('A heron for forty')
  await button(ann, 'Ask us').tap()
  await shows(ann, 'Thank you, we will be in touch.')
  await button(ann, 'OK').tap()

  const cafe = await stage.player('wrenfold-owner', {
    stored: { 'app_wrenfold-owner_admin_appcode': 'wrenfold-messages' },
  })
  await cafe.open('Orders')
  await cafe.page.locator('.x-list-row:visible', { hasText: 'Form Submitted' }).first().tap()
  await shows(cafe, 'A heron for forty')
  await cafe.back()
  await cafe.open('Customers')
  await cafe.page.locator('.x-list-row:visible', { hasText: 'Ann Lee' }).first().tap()
  await cafe.page.getByPlaceholder('Send a message...').filter({ visible: true }).fill('With pleasure!')
  await button(cafe, 'Send').tap()

  await ann.open('Ask Us')
  await shows(ann, 'With pleasure!')
})
