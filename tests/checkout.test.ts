import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Player, PlayerOptions } from './harness.ts'
import { agents, setStage } from './harness.ts'

const stage = setStage()

const gateways = '[{"id":"1","title":"Harrow Pay","type":"hosted","cards":["visa"]}]'
const tabs = [
  { tab_id: '1', name: 'menu', label: 'Menu' },
  { tab_id: '2', name: 'cart', label: 'Order' },
  { tab_id: '4', name: 'blobview', label: 'Regulars', tab_locked: '1', tab_blob: 'This month’s treat' },
  { tab_id: '3', name: 'account', label: 'Account', payment_gateways: gateways },
]

/** The café's app with two soups and a cake in the cart, on show. */
async function openCart(isLoggedIn: boolean, options: PlayerOptions = {}): Promise<Player> {
  const player = await stage.player('wrenfold-ordering', { tabs, ...options })
  const { page } = player
  if (isLoggedIn) {
    await page.getByRole('tab', { name: 'Regulars' }).tap()
    await player.logIn()
    await page.getByText('This month’s treat').waitFor()
  }
  await page.evaluate("['5', '5', '11'].forEach((id) => addToCart(id, true))")
  await page.getByRole('tab', { name: 'Order' }).tap()
  await page.getByText('Roast tomato soup').last().waitFor()
  return player
}

const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().tap()

async function chooseTime(page: Page): Promise<void> {
  await page.locator('.timeslot_item:not(.unavailable)').first().tap()
  await page.getByText('Select A Payment Method').last().waitFor()
  // A tap that comes with the page counts as meant for the one below.
  await page.waitForTimeout(300)
}

/** Puts a <font> in the place of each text, as Chrome's translation of a page does. */
function translatePage(): void {
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  const found: Text[] = []
  while (texts.nextNode()) found.push(texts.currentNode as Text)
  for (const text of found) {
    const translated = document.createElement('font')
    translated.textContent = text.data
    if (text.data.trim()) text.replaceWith(translated)
  }
}

interface Order {
  delivery_type: string
  delivery_price?: string
  fulfilmentNote: string | null
  note: string
  items: { id: string }[]
}

/** The orders that have reached the server. */
async function sentOrders(): Promise<Order[]> {
  const requests = await stage.services.requests('sendOrder.php')
  return requests.map(({ form }) => JSON.parse(String(form.order)) as Order)
}

test('an order is delivered for a fee and paid in cash, with a tip and a note', async () => {
  const player = await openCart(true)
  const { page } = player
  await tap(page, 'Add A Tip')
  const tip = page.getByRole('spinbutton')
  // That is no number: it is asked for again.
  await tip.pressSequentially('1-2')
  await tap(page, 'Done')
  await tip.fill('1.5')
  await tap(page, 'Done')
  await tap(page, 'Add Note To Order')
  await page.locator('.x-messagebox-input').fill('Ring <twice>')
  await tap(page, 'OK')
  await page.getByText('Ring <twice>').waitFor()
  await page.getByText('£20.90').waitFor()

  await tap(page, 'Checkout')
  await chooseTime(page)
  await tap(page, 'Cash')
  await page.getByText('We have your order').waitFor()
  expect(await sentOrders()).toMatchObject([
    { delivery_type: 'Home Delivery', delivery_price: '2.50', note: 'Ring <twice>' },
  ])
  await player.back()
  await page.getByText('Your cart is empty.').waitFor()
  await page.reload()
  await player.ready()
  expect(await page.evaluate('json_AddedItem.length')).toBe(0)
})

test('who lives too far away collects instead, without a fee', async () => {
  const { page } = await openCart(true)
  await stage.services.answer({ path: 'sendOrderDeliveryArea.php', body: { match: false } })
  await tap(page, 'Checkout')
  await tap(page, 'Collect Instead')
  await chooseTime(page)
  await tap(page, 'Cash')
  await page.getByText('We have your order').waitFor()
  const [order] = await sentOrders()
  expect(order).toMatchObject({ delivery_type: 'Collection' })
  expect(order).not.toHaveProperty('delivery_price')
  expect(order?.items.map(({ id }) => Number(id))).toEqual([5, 5, 11])
})

test('a delivery that is dearer than the cart has shown is not ordered unasked', async () => {
  const { page } = await openCart(true)
  const area = { deliveryCost: 9.5, freeDeliveryOrderValue: null }
  await stage.services.answer({ path: 'sendOrderDeliveryArea.php', body: { match: true, area } })
  await tap(page, 'Checkout')
  await page.getByText('Delivery price change').waitFor()
  await tap(page, 'No')
  await page.waitForTimeout(1000)
  // The cart has the new price now.
  await tap(page, 'Checkout')
  await chooseTime(page)
})

test('a tip is typed as the business writes prices, on a phone in English, too', async () => {
  const currency = [
    { symbol: '&euro;', decimal_places: '2', decimal_separator: ',', thousands_separator: '.' },
  ]
  const { page } = await openCart(false, { about: { currency } })
  await tap(page, 'Add A Tip')
  await page.getByRole('spinbutton').pressSequentially('2,50')
  await tap(page, 'Done')
  await page.getByText('€2,50 Tip').waitFor()
})

test('a cart that the browser has translated shows what it costs now', async () => {
  const { page } = await openCart(false)
  await page.evaluate(translatePage)
  await page.evaluate("addToCart('5', true)")
  await page.locator('#cart_total').getByText('£23.40').waitFor()
})

test('an order to a table needs its number', async () => {
  const { page } = await openCart(true)
  await page.locator('#cart_fulfilment').tap()
  await tap(page, 'Table Service')
  await tap(page, 'Done')
  await page.getByText('Table Number is required.').waitFor()
  await page.getByRole('spinbutton').fill('12')
  await tap(page, 'Done')
  await page.locator('#cart_fulfilment').getByText('12').waitFor()
  await tap(page, 'Checkout')
  await chooseTime(page)
  await tap(page, 'Cash')
  await page.getByText('We have your order').waitFor()
  expect(await sentOrders()).toMatchObject([{ fulfilmentNote: '12', delivery_type: 'Collection' }])
})

test('an order whose answer was lost is never sent again unasked', async () => {
  const player = await openCart(true, { userAgent: agents.Android })
  const { page } = player
  await stage.services.answer({ path: 'sendOrder.php', status: 502, body: 'Bad gateway', times: 1 })
  const order = async () => {
    await tap(page, 'Checkout')
    await chooseTime(page)
    await tap(page, 'Cash')
  }
  await order()
  await page.getByText('[109]').waitFor()
  await tap(page, 'OK')
  expect(await page.evaluate('json_AddedItem.length')).toBe(3)

  // Neither a restart nor another way to get the same dishes makes it another order.
  await page.reload()
  await player.ready()
  await page.getByRole('tab', { name: 'Order' }).tap()
  await page.locator('#cart_fulfilment').tap()
  await tap(page, 'Collection')
  await page.locator('#cart_fulfilment').getByText('Collection').waitFor()
  await order()
  await page.getByText('Send Again?').waitFor()
  await tap(page, 'No')
  expect(await sentOrders()).toHaveLength(1)
  await order()
  await stage.services.answer({ path: 'sendOrder.php', delay: 1000 })
  await tap(page, 'Yes')
  await page.getByText('Sending your order').waitFor()
  await player.phoneBack()
  await page.getByText('We have your order').waitFor()
  // The key that was pressed too early must not close it.
  await page.waitForTimeout(700)
  await expect.poll(() => player.title()).toBe('Thank you')
  expect(await sentOrders()).toHaveLength(2)
})

test('a card pays an order that waits for it, and a refused one stays in the cart', async () => {
  const player = await openCart(true)
  const { page } = player
  const pay = async (answer: string) => {
    await tap(page, 'Checkout')
    await chooseTime(page)
    await page.getByRole('button', { name: /Card/ }).last().tap()
    await page.frameLocator('iframe').getByText(answer, { exact: true }).tap()
  }
  await pay('Refuse')
  await page.locator('iframe').waitFor({ state: 'detached' })
  expect(await page.evaluate('json_AddedItem.length')).toBe(3)
  await pay('Pay')
  await page.frameLocator('iframe').getByText('Back to the app').tap()
  await expect.poll(() => player.title()).toBe('Account')
  expect(await page.evaluate('json_AddedItem.length')).toBe(0)
})

test('a cart without a customer leads to the account, and the phone may be offline', async () => {
  const player = await openCart(false)
  const { page } = player
  await player.offline()
  await tap(page, 'Checkout')
  await page.getByText('Please complete your contact information').waitFor()
  await tap(page, 'OK')
  await expect.poll(() => player.title()).toBe('Account')
})

test('an order that is being paid closes when another customer has logged in elsewhere', async () => {
  const player = await openCart(true)
  const { page, context } = player
  const other = await stage.player('wrenfold-ordering', { tabs, context })
  const comes = (userId: number) =>
    other.page.evaluate(`vl.login.userSession.setSession({ userId: ${userId}, userAccessToken: 'c' })`)
  await tap(page, 'Checkout')
  await page.locator('.timeslot_item').first().waitFor()
  await comes(43)
  await page.locator('.timeslot_item').first().waitFor({ state: 'hidden' })
  await comes(41)
  // One order may be begun in this time.
  await page.waitForTimeout(1000)
  await tap(page, 'Checkout')
  await chooseTime(page)
  await comes(43)
  await page.getByText('Select A Payment Method').last().waitFor({ state: 'hidden' })
  expect(await sentOrders()).toEqual([])
})
