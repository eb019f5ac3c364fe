import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { ShippingCosts } from '../ordering/index.ts'
import { payment, paypal, type PaymentMethod } from '../payment/index.ts'
import { alerts } from '../ui/alerts.ts'
import { basket } from './basket.ts'
import { basketPrices } from './basketPrices.ts'
import { checkout } from './checkout.ts'
import { noteOf, offeredOptions, priceWith } from './options.ts'
import { paymentMethods } from './paymentMethods.ts'
import { purchaseOf } from './purchase.ts'
import type { ShopBasketRow } from './types.ts'

const row = (SKU: string, Price: string, more: Partial<ShopBasketRow> = {}): ShopBasketRow => ({
  SKU,
  Price,
  Title: `The ${SKU}`,
  Quantity: '1',
  note: '',
  ...more,
})

let told: unknown[]
let asked: { address: string; form: string }[]
let stock: unknown
let upload: unknown

beforeEach(() => {
  localStorage.clear()
  told = []
  asked = []
  stock = {}
  upload = { action_id: '5501' }
  state.currency = { decimal_places: '2', iso: 'GBP' }
  state.json_AboutInfo = { shipping_cost: '1.50', shipping_free_price: '25' }
  state.json_ProductAdded_forShopping = []
  paymentMethods.basket_payment_gateway = false
  vi.restoreAllMocks()
  vi.spyOn(alerts, 'alert').mockImplementation((title) => (told.push(title), null))
  vi.spyOn(alerts, 'alertApiError').mockImplementation((uid) => (told.push(uid), null as never))
  vi.stubGlobal('fetch', (address: string, { body }: { body: URLSearchParams }) => {
    asked.push({ address, form: decodeURIComponent(body.toString()) })
    return Promise.resolve(new Response(JSON.stringify(address.includes('stock') ? stock : upload)))
  })
})

const sizes = {
  label: 'Size',
  required: true,
  items: [
    { name: 'Small', price: 0 },
    { name: 'Large', price: '2' },
  ],
}
const base = { label: 'Base', required: '0', items: [{ name: 'Deep Pan', price: 1.5 }] }

test('options change the price and make the note; those that are not required can be left out', () => {
  const groups = offeredOptions([sizes, base])
  expect([priceWith('10.00', groups), noteOf(groups)]).toEqual(['10.00', 'Size: Small, Base: -'])
  for (const group of groups) group.selected = 1
  expect([priceWith('1,010.00', groups), noteOf(groups)]).toEqual(['1013.50', 'Size: Large, Base: Deep Pan'])
})

test.each([
  ['2', 2, 'Stock Level Reached'],
  ['0', 0, 'Out of stock'],
  ['', 3, undefined],
  [undefined, 3, undefined],
])('with a stock of %j, %i of three units go into the basket', (StockLevel, count, message) => {
  const product = row('S1', '5.00', { StockLevel, options: [{ ...sizes, selected: 0 }] })
  for (let unit = 0; unit < 3; unit++) {
    basket.onAddedToBasket(product)
    // What is in the basket keeps its options.
    product.options![0]!.selected = 1
  }
  const notes = state.json_ProductAdded_forShopping.map(({ note }) => note)
  expect(notes).toEqual(['Size: Small', 'Size: Large', 'Size: Large'].slice(0, count))
  expect(told[0]).toBe(message)
})

test('of two rows of one product the one with the given options is removed', () => {
  const rows = [row('S1', '1', { note: 'small' }), row('S2', '1'), row('S1', '1', { note: 'large' })]
  state.json_ProductAdded_forShopping = rows
  basket.takeOut([rows[2]!])
  expect(state.json_ProductAdded_forShopping).toEqual(rows.slice(0, 2))
})

test.each([
  [['24.99'], {}, 1.5],
  // As plain numbers they are a little less than 25.
  [['7.10', '8.95', '8.95'], {}, 0],
  [['30'], { shipping_free_price: 'null' }, 1.5],
  [['30'], { shipping_cost: '1,000', shipping_free_price: '' }, 1000],
  [['30'], { shipping_cost: '2,5', shipping_free_price: '' }, 2.5],
  [['30'], { shipping_cost: undefined }, 0],
])('shipping of %j with %j costs %d, in the basket and in what is charged', async (amounts, about, fee) => {
  Object.assign(state.json_AboutInfo!, about)
  state.json_ProductAdded_forShopping = amounts.map((price) => row('S', price))
  const pay = vi.spyOn(paypal, 'pay').mockResolvedValue(undefined)
  expect(basketPrices.shippingFee()).toBe(fee)
  expect(purchaseOf('7', false).delivery?.price).toBe(fee ? fee * 100 : undefined)
  await checkout.pay_paypal_for_shopping('7')
  const items = pay.mock.calls[0]?.[0].items || []
  expect(items.slice(amounts.length).map(({ amount }) => amount)).toEqual(fee ? [fee] : [])
})

test.each([
  ['', true, true],
  ['25', false, false],
])('with free shipping from "%s" it is no matter what the takeaway has (%j)', (freeFrom, itHas, applies) => {
  vi.spyOn(ShippingCosts.prototype, 'hasFreePrice').mockReturnValue(itHas)
  state.json_AboutInfo!.shipping_free_price = freeFrom
  expect(basketPrices.basket_shippingCostApplies(30)).toBe(applies)
})

test('PayPal leaves room for a product whose description has a photo in it', async () => {
  const HtmlDescription = '<p>Blue</p><img src="data:image/png;base64,AAAA">'
  state.json_ProductAdded_forShopping = [row('S1', '5.00', { HtmlDescription })]
  const pay = vi.spyOn(paypal, 'pay').mockResolvedValue(undefined)
  await checkout.pay_paypal_for_shopping('7')
  expect(pay.mock.calls[0]?.[0].paid).toEqual([
    row('S1', '5.00', { HtmlDescription: '<p>Blue</p><img src="">' }),
  ])
})

test('a card gateway gets whole hundredths, and names only what is known', () => {
  state.json_ProductAdded_forShopping = [row('S1', '4.99')]
  const gateway = { id: '3', title: 'Card', cards: [] }
  expect(purchaseOf('5501', gateway)).toMatchObject({
    action_id: 5501,
    currency: 'GBP',
    price: 649,
    payment: { gateway_id: '3' },
    delivery: { type: 'delivery', price: 150 },
  })
  expect(purchaseOf('5501', gateway)).not.toHaveProperty('user')
  local.setItem('user_fullname', 'Ann')
  expect(purchaseOf('5501', gateway).user).toEqual({ firstname: 'Ann', lastname: 'Ann' })
})

test.each([
  [true, ['visa', 'master', 'paypal'], ['paypal', 'gateway paypal', 'gateway card']],
  [true, ['paypal'], ['paypal', 'gateway paypal']],
  [false, undefined, []],
])('ways to pay with PayPal %j and the cards %j', (paypal_enabled, cards, expected) => {
  state.json_AboutInfo = { paypal_enabled }
  const payment_gateways = JSON.stringify([cards ? { id: '3', cards } : { cards: ['visa'] }])
  paymentMethods.useGatewayOf({
    tab_id: '1',
    tab_parent_id: 0,
    name: 'shopBasket',
    label: '',
    payment_gateways,
  })
  const methods = paymentMethods.getBasketPaymentMethods()
  expect(methods.map(({ ref, subType }) => [ref, subType].filter(Boolean).join(' '))).toEqual(expected)
})

test.each([
  ['an answer that omits a product', { error: null }, { action_id: '5501' }, undefined, 2],
  ['an empty answer of a service in PHP', [], { action_id: '5501' }, undefined, 2],
  ['less than there was', { S1: 0 }, { action_id: '5501' }, 'Out Of Stock', 1],
  ['an error of the stock service', { error: 'x' }, { action_id: '5501' }, 152, 1],
  ['an order that is refused', { S1: '4' }, {}, 156, 2],
])('checkout after %s', async (_, levels, answer, message, requests) => {
  stock = levels
  upload = answer
  state.json_AboutInfo = { stock_api: 'https://stock.test/', shipping_cost: '1.50' }
  state.json_ProductAdded_forShopping = [row('S1', '5.00'), row('S1', '5.00')]
  const prepared = vi.spyOn(payment, 'PrepareCheckout').mockImplementation(function () {
    return { init: () => {} } as never
  })
  await checkout.onCheckout()
  expect([told[0], asked.length, prepared.mock.calls.length]).toEqual([message, requests, message ? 0 : 1])
  expect(asked[0]?.form).toBe('a=get&items[0][sku]=S1&items[0][qty]=1&items[1][sku]=S1&items[1][qty]=1')
  if (!message) expect(asked[1]?.form).toContain('{"Title":"Shipping","Price":"1.50"}]}&status=2')
  expect(state.json_ProductAdded_forShopping).toHaveLength(2)
})

test.each([
  ['others have bought some since', '12', 11, undefined],
  ['less is left than the customer wants', '1', 1, 'Out Of Stock'],
])('the stock is held against the basket: %s', async (_, Quantity, left, message) => {
  stock = { S1: left }
  state.json_AboutInfo = { stock_api: 'https://stock.test/' }
  state.json_ProductAdded_forShopping = [row('S1', '5.00', { Quantity }), row('S1', '5.00', { Quantity })]
  vi.spyOn(payment, 'PrepareCheckout').mockImplementation(function () {
    return { init: () => {} } as never
  })
  await checkout.onCheckout()
  expect(told[0]).toBe(message)
  // The order is for one of each row, however many the shop has.
  if (!message) expect(asked.at(-1)?.form).toContain('"Quantity":"1"')
})

test.each(['the order is sent', 'the way to pay is chosen'])(
  'a delivery fee that arrives while %s is not charged unseen',
  async (moment) => {
    const arrive = (now: string) => {
      if (now === moment) state.json_AboutInfo = { shipping_cost: '4.00' }
    }
    const send = globalThis.fetch
    vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => {
      arrive('the order is sent')
      return send(...request)
    })
    vi.spyOn(payment, 'PrepareCheckout').mockImplementation(function ({ successFn }) {
      arrive('the way to pay is chosen')
      return { init: () => successFn?.({ ref: 'paypal' } as PaymentMethod) } as never
    })
    const pay = vi.spyOn(checkout, 'pay_paypal_for_shopping').mockResolvedValue()
    state.json_ProductAdded_forShopping = [row('S1', '5.00')]
    await checkout.onCheckout()
    expect([told, pay.mock.calls]).toEqual([['Your Order Has Changed'], []])
  },
)

test('a paid order tells the stock service of each unit and empties the basket', () => {
  state.json_AboutInfo = { stock_api: 'https://stock.test/' }
  const paid = [row('S1', '5.00')]
  // Put in while the payment was checked.
  const later = [row('S1', '5.00'), row('S2', '7.00')]
  state.json_ProductAdded_forShopping = [...paid, ...later]
  checkout.basket_purchaseCompleted({ paid })
  expect(asked[0]?.form).toBe('a=set&transactionID=&items[0][sku]=S1&items[0][qty]=1')
  expect(state.json_ProductAdded_forShopping).toEqual(later)
  checkout.basket_purchaseCompleted()
  expect(state.json_ProductAdded_forShopping).toEqual([])
})
