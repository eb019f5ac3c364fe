import { expect, test } from 'vitest'
import { agents, setStage, type Player } from './harness.ts'

const stage = setStage()

declare const vl: { login: { userSession: { doLogin(details: object): Promise<void> } } }

/** Orders a salad as Ann, as far as the choice of how to pay. */
async function goToPayment(player: Player): Promise<void> {
  const { page } = player
  await page.evaluate(() =>
    vl.login.userSession.doLogin({ username: 'ann@wrenfold.example', password: 'teacake' }),
  )
  await page.waitForFunction(() => Object.keys(localStorage).some((key) => key.endsWith('_userAddresses')))
  await player.open('Menu', 'Lunch', 'Plates')
  await page.getByRole('button', { name: /add/i }).filter({ visible: true }).last().tap()
  await cart(player).tap()
  await checkOut(player)
}

const cart = ({ page }: Player) => page.getByRole('tab', { name: /^Order/ })

async function checkOut({ page }: Player): Promise<void> {
  // The checkout button rests for a second after a tap.
  await page.waitForTimeout(1000)
  await page.getByRole('button', { name: 'Checkout' }).tap()
  await page.getByRole('dialog').locator('.x-list-row').nth(2).tap()
  await page.getByText('Select A Payment Method').waitFor()
  await page.waitForTimeout(400)
}

const method = ({ page }: Player, name: string) =>
  page.locator('.method_container').filter({ hasText: name }).tap()
const gateway = ({ page }: Player) => page.frameLocator('iframe[title="Web page"]')
const linesInCart = ({ page }: Player) =>
  page.evaluate(() => {
    const stored = Object.entries(localStorage).find(([key]) => key.endsWith('_takeaway_OrderCreated'))
    return stored ? (JSON.parse(stored[1] as string) as unknown[]).length : 0
  })
const tapIn = (player: Player, name: string) => gateway(player).getByRole('link', { name }).tap()

test('a card is refused, the page is closed, and then the order is paid once', async () => {
  const player = await stage.player('wrenfold-payment', { userAgent: agents.Android })
  const logged: string[] = []
  player.page.on('console', (message) => logged.push(message.text()))
  await goToPayment(player)
  const frame = player.page.locator('iframe[title="Web page"]')
  await method(player, 'Card')
  await gateway(player).getByText('Harrow Pay takes £').waitFor()
  await player.phoneBack()
  await frame.waitFor({ state: 'detached' })
  expect(await linesInCart(player)).toBe(1)

  // Only the gateway knows what was done on its page.
  await checkOut(player)
  await method(player, 'Card')
  await player.page.getByText('whether your payment has arrived').waitFor()
  await player.page.getByRole('button', { name: 'Yes' }).tap()
  await tapIn(player, 'Refuse')
  await frame.waitFor({ state: 'detached' })
  expect(await linesInCart(player)).toBe(1)

  await checkOut(player)
  await method(player, 'Card')
  await tapIn(player, 'Pay')
  await tapIn(player, 'Back to the app')
  await expect.poll(() => linesInCart(player)).toBe(0)
  const token = await player.page.evaluate(
    () =>
      Object.values(localStorage)
        .join()
        .match(/access-[\w-]+/)?.[0],
  )
  expect(token).toBeTruthy()
  expect(logged.join('\n')).not.toContain(token)
})

test('a page of the gateway that can’t be loaded has a way back, and nobody pays a second time unasked', async () => {
  const player = await stage.player('wrenfold-payment')
  await goToPayment(player)
  await stage.services.answer({ path: 'payment/complete.php', lose: true, times: 1 })
  await method(player, 'Card')
  await tapIn(player, 'Pay')
  await player.page.getByRole('button', { name: 'Done' }).tap()
  // Not every browser tells such a page from one that works.
  await player.page.getByText('Leave This Page?').waitFor()
  await player.page.getByRole('button', { name: 'Yes' }).tap()
  await player.page.locator('iframe').waitFor({ state: 'detached' })
  await checkOut(player)
  await method(player, 'Cash')
  await player.page.getByText('whether your payment has arrived').waitFor()
  await player.page.getByRole('button', { name: 'No', exact: true }).tap()
  expect(await stage.services.books()).toMatchObject([{ payments: 1 }])
})

test('a page that is loaded anew behind the thank-you of the gateway has no order left to pay', async () => {
  const player = await stage.player('wrenfold-payment')
  await goToPayment(player)
  await method(player, 'Card')
  await tapIn(player, 'Pay')
  await gateway(player).getByText('Your payment is complete').waitFor()
  await player.page.reload()
  await player.ready()
  expect(await linesInCart(player)).toBe(0)
})

test('the phone’s way back from the thank-you of the gateway does not lead to a second payment', async () => {
  const player = await stage.player('wrenfold-payment', { userAgent: agents.Android })
  await goToPayment(player)
  await method(player, 'Card')
  await tapIn(player, 'Pay')
  await gateway(player).getByText('Your payment is complete').waitFor()
  await player.phoneBack()
  await player.page.locator('iframe').waitFor({ state: 'detached' })
  expect(await linesInCart(player)).toBe(0)
})

test('what one window has ordered can’t be ordered by another, whose page for the payment is open', async () => {
  const player = await stage.player('wrenfold-payment')
  await goToPayment(player)
  const other = await stage.player('wrenfold-payment', { context: player.context })
  await cart(other).tap()
  await checkOut(other)
  await method(player, 'Cash')
  await player.page.getByText('We have your order').waitFor()
  await expect.poll(() => other.page.evaluate('json_AddedItem.length')).toBe(0)
  await method(other, 'Cash')
  await other.page.getByText('Please check your cart before you pay.').waitFor()
  expect(await stage.services.books()).toHaveLength(1)
})

test('without a connection nothing is paid and the cart stays', async () => {
  const player = await stage.player('wrenfold-payment')
  await goToPayment(player)
  await stage.services.answer({ path: 'sendPurchase.php', drop: true })
  await method(player, 'Card')
  await player.page.getByText('[140]').waitFor()
  await player.page.getByRole('button', { name: 'OK' }).tap()
  expect(await linesInCart(player)).toBe(1)
  await cart(player).waitFor()
})

test('PayPal takes the page over and brings the user back: cancelled, then paid while the services were away', async () => {
  const player = await stage.player('wrenfold-payment')
  const { page } = player
  await goToPayment(player)
  await page.locator('.paypal_method_selector').tap()
  await page.getByRole('link', { name: 'Cancel' }).tap()
  await player.ready()
  expect(await linesInCart(player)).toBe(1)

  await cart(player).tap()
  await checkOut(player)
  await page.locator('.paypal_method_selector').tap()
  const pay = page.getByRole('link', { name: 'Pay' })
  await pay.waitFor()
  await stage.services.answer({ path: 'checkActionPaypalSuccess.php', drop: true })
  await pay.tap()
  await player.ready()
  const asked = async () => (await stage.services.requests('checkActionPaypalSuccess.php')).length
  await expect.poll(asked).toBeGreaterThan(1)
  expect(await linesInCart(player)).toBe(1)
  await stage.services.restore('checkActionPaypalSuccess.php')
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await expect.poll(() => linesInCart(player)).toBe(0)
})

test('the payment sheet of a phone: addresses, a card that is refused, and a second try', async () => {
  const sheet = {
    id: 'sheet',
    type: 'sdk_braintree',
    cards: ['visa', 'master'],
    requires_billing_address: true,
  }
  const { tabs } = await stage.services.document('wrenfold-payment', 'tabs')
  const player = await stage.player('wrenfold-payment', {
    phone: 'iOS',
    tabs: tabs.map((tab) =>
      tab.name === 'account' ? { ...tab, payment_gateways: JSON.stringify([sheet]) } : tab,
    ),
    before: () =>
      fakePhone!.add({
        BraintreePlugin: {
          initialize: (_: string, ready: () => void) => ready(),
          payWithCreditCard: (_: object, done: (result: object) => void) => done({ nonce: 'N' }),
        },
      }),
  })
  const { page } = player
  await goToPayment(player)
  await method(player, 'Card')
  const form = (name: string) => page.getByRole('region', { name })
  expect(await form('Delivery address').getByLabel('Address line 1').inputValue()).toBe('3 Lock Cottages')
  await form('Delivery address').getByLabel('State').fill('Harrowshire')
  await form('Delivery address').getByRole('button', { name: 'Continue' }).tap()
  expect(await form('Billing address').getByLabel('Full name').isDisabled()).toBe(true)
  await form('Billing address').getByRole('button', { name: 'Continue' }).tap()

  const card = form('Credit Card Details')
  await card.getByRole('button', { name: 'Pay now' }).tap()
  await page.getByText('Card number is required').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  const details = { 'Card number': '4111111111111111', 'Exp. month': '09', 'Exp. year': '2030', CVV: '000' }
  for (const [name, value] of Object.entries(details)) await card.getByLabel(name).fill(value)
  await stage.services.answer({ path: 'BraintreeCheckout.php', body: { order_status: 'error' }, times: 1 })
  await card.getByRole('button', { name: 'Pay now' }).tap()
  await page.getByText('Please check your payment details').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  // An answer that is lost is no refusal.
  await stage.services.answer({ path: 'BraintreeCheckout.php', status: 502, body: 'Bad gateway', times: 1 })
  await card.getByRole('button', { name: 'Pay now' }).tap()
  await page.getByText('Please ask us before you pay again').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await card.getByRole('button', { name: 'Pay now' }).tap()
  await page.getByText('Send Again?').waitFor()
  expect(await stage.services.requests('BraintreeCheckout.php')).toHaveLength(2)
  await page.getByRole('button', { name: 'Yes' }).tap()
  await page.getByText('Your order is paid.').waitFor()
  expect(await linesInCart(player)).toBe(0)
  expect(JSON.stringify(await stage.services.requests())).not.toContain(details['Card number'])
})

test('a delivery address is found on the map and corrected a little', async () => {
  const player = await stage.player('wrenfold-payment')
  const { page } = player
  await page.evaluate(() => {
    const { userAddresses } = vl as unknown as { userAddresses: { showDeliveryAddressPicker(): void } }
    userAddresses.showDeliveryAddressPicker()
  })
  const sheet = page.getByRole('dialog', { name: 'Delivery Address' })
  await sheet.getByLabel('Find Address').fill('Nowhere')
  await sheet.getByLabel('Find Address').press('Enter')
  await page.getByText('Address search returned no results.').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await sheet.getByLabel('Find Address').fill('4 Mill Lane, HY4 2WL')
  await sheet.getByLabel('Find Address').press('Enter')
  await expect.poll(() => sheet.getByLabel('Line 1').inputValue()).toBe('4 Mill Lane')
  await sheet.getByRole('button', { name: 'Next' }).tap()
  await sheet.locator('.map_circle').waitFor()
  await player.swipe(sheet.locator('.map_view'), 'left')
  await page.getByText('Unable To Pick This Location').waitFor()
  await page.getByRole('button', { name: 'OK' }).tap()
  await sheet.getByRole('button', { name: 'Back' }).tap()
  await sheet.getByRole('button', { name: 'Next' }).tap()
  await sheet.getByRole('button', { name: 'Save' }).tap()
  await sheet.waitFor({ state: 'hidden' })
  const [address] = await page.evaluate(() => {
    const stored = Object.entries(localStorage).find(([key]) => key.endsWith('_userAddresses'))
    return JSON.parse((stored?.[1] as string | undefined) ?? '[]') as Record<string, unknown>[]
  })
  expect(address).toMatchObject({ line1: '4 Mill Lane', postal_code: 'HY4 2WL', is_default: 0 })
  expect(Number(address?.lat)).toBeCloseTo(53.96, 2)
})
