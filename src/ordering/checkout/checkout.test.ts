import { beforeEach, expect, test, vi } from 'vitest'
import { userAddresses } from '../../addresses/index.ts'
import { local } from '../../core/local.ts'
import { inCents, prices, readAmount } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { expressCheckout } from '../../payment/expressCheckout.ts'
import { payment } from '../../payment/index.ts'
import type { PrepareCheckout } from '../../payment/prepareCheckout.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { cart } from '../cart/cart.ts'
import { fulfilment } from '../cart/fulfilment.ts'
import { pricing } from '../cart/pricing.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import { orderingTimes } from '../times/orderingTimes.ts'
import type { CartItem, Offer } from '../types.ts'
import { checkout } from './checkout.ts'
import { customer } from './customer.ts'
import { orderDocument } from './orderDocument.ts'
import { paymentMethods } from './paymentMethods.ts'
import { paymentRoutes } from './paymentRoutes.ts'
import { paypalLines } from './paypalLines.ts'
import { purchaseOf } from './purchase.ts'
import { sending } from './sending.ts'

const line = (price: string, more: Partial<CartItem> = {}): CartItem => ({
  id: '7',
  name: 'Pizza',
  category: 'Hot',
  price,
  ordered_price: price,
  note: '',
  ...more,
})

const address = { address1: '1 High St', zip: 'LS1 1AA' }

function setAccountTab(more: object): void {
  const tab: Tab = { tab_id: '1', tab_parent_id: '0', name: 'account', label: 'Account', ...more }
  state.json_TabInfo = { tabs: [tab] }
}

function order(): Record<string, unknown> {
  return JSON.parse(String(orderDocument.createOrderInfo())) as Record<string, unknown>
}

beforeEach(() => {
  localStorage.clear()
  state.currency = { symbol: '&pound;', decimal_places: '2', decimal_separator: '.' }
  state.json_AboutInfo = {}
  state.json_TabInfo = { tabs: [] }
  Object.assign(state, { firstOffer: false, redeem_discount_value: 0 })
  Object.assign(cart, {
    lines: [line('5.00'), line('5.00')],
    orderType: 'Home Delivery',
    fulfilment: 'delivery',
    deliveryArea: null,
    specialOffer: false,
    timeslot: 'asap',
    deliveryTime: 'asap',
    tableNumber: null,
    isForTable: false,
    note: '',
    tip: 0,
  })
  loyaltyCredit.array_cash_mode = {}
  userAddresses.addresses = [
    {
      type: 'delivery',
      firstname: 'Ann',
      lastname: 'Lee',
      line1: '1 High St',
      city: 'Leeds',
      postal_code: 'LS1 1AA',
    },
  ]
  for (const key of ['name', 'phone', 'email']) local.setItem(`account_${key}`, `my ${key}`)
})

test('a delivered order names its fee, its customer and the options of each dish', () => {
  state.json_AboutInfo = { shipping_cost: '2.50', shipping_free_price: '50' }
  const options = { arraySelectedOptions: [{ name: 'Size', price: '1', content: 'Large' }], note: 'hot' }
  cart.lines = [line('5.00', options), line('6.00')]
  expect(order()).toMatchObject({
    items: [
      { id: 'shipping', note: '' },
      { id: '7', category: 'Hot', name: 'Pizza', ordered_price: '5.00', note: '(1)Size: Large; hot' },
      { ordered_price: '6.00', note: '' },
    ],
    client_info: { name: 'Ann Lee', phone: 'my phone', postcode: 'LS1 1AA', address: '1 High St, Leeds' },
    delivery_type: 'Home Delivery',
    delivery_price: '2.50',
    total_price: 11,
    fees: [],
    timeslot: 'asap',
    orderForTime: null,
  })
  // The address may hold a copy of the account's data that is older than these.
  Object.assign(userAddresses.addresses[0] ?? {}, { use_account_details: '1', phone: 'old phone' })
  expect(order()).toMatchObject({ client_info: { name: 'my name', phone: 'my phone' } })
  Object.assign(userAddresses.addresses[0] ?? {}, { address_id: 4 })
  expect(order()).toMatchObject({ client_info: { name: 'Ann Lee', phone: 'old phone' } })
  state.json_AboutInfo = { shipping_cost: '2.50', shipping_free_price: '11' }
  expect(order()).not.toHaveProperty('delivery_price')
  expect(order().items).toHaveLength(3)
})

test('each charge of an order is taken from what is left after the one before', () => {
  state.json_AboutInfo = { collection_discount: '10', tax_fee: '5,0', allow_tips: '1', paypal_fee: '3,4' }
  local.setItem('current_cash_mode', 'paypal')
  Object.assign(cart, { orderType: 'Collection', tip: '2', specialOffer: { type: 'percent', value: 20 } })
  state.redeem_discount_value = 1
  // 10.00 less 10 % and 2.00 and 1.00 is 6.00; tax on 7.00 and the tip make 8.35.
  expect(order()).toMatchObject({
    total_price: '9.00',
    collection_discount: '1.00',
    discounts: [{ type: 'special_offer', value: '2.00' }],
    redeem_info: { total_price: 6, discount: 1 },
    fees: [
      { ref: 'sales_tax', value: 0.35 },
      { ref: 'tips', value: 2 },
    ],
    paypal_fee: '0.28',
  })
  state.redeem_discount_value = 50
  expect(order()).toMatchObject({ redeem_info: { total_price: 0, discount: 7 } })
})

test('an order at a table has the number in its note, and one without a customer is none', () => {
  Object.assign(cart, {
    orderType: 'Collection',
    fulfilment: 'tableservice',
    isForTable: true,
    tableNumber: '12',
  })
  expect(order()).toMatchObject({ fulfilmentNote: '12', note: '\r\n TABLE SERVICE: 12 ' })
  // The number belongs to the chosen way, also before the checkout has come to it.
  cart.isForTable = false
  expect(order()).toMatchObject({ fulfilmentNote: '12', note: '' })
  fulfilment.selectDeliveryType({ ref: 'collection' })
  expect(order()).toMatchObject({ fulfilmentNote: null, note: '' })
  userAddresses.addresses = []
  expect(orderDocument.createOrderInfo()).toBe(0)
  state.json_AboutInfo = { collection_only: 'true' }
  expect(order()).toMatchObject({ client_info: { name: 'my name', address: '', addressData: {} } })
  local.removeItem('account_phone')
  expect(orderDocument.createOrderInfo()).toBe(0)
  // The guests of a table need no account: staff know where they sit.
  state.json_AboutInfo = { takeaway_mode: '1' }
  local.setItem('internal_info_table_number', '4')
  expect(order()).toMatchObject({ client_info: {}, internal_info: { table: '4', notes: null } })
})

test('a table is that of one visit to one location', () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 12) })
  vi.spyOn(alerts, 'modalInput').mockImplementation(({ callback }) =>
    callback?.({ hide() {} } as never, { getValue: () => '5' } as never),
  )
  fulfilment.askForTableNumber()
  vi.setSystemTime(new Date(2026, 0, 5, 14))
  expect(fulfilment.table()).toBe('5')
  // Another window has chosen it.
  local.setItem('takeaway_locationID', '2')
  expect(fulfilment.table()).toBeNull()
  local.removeItem('takeaway_locationID')
  vi.setSystemTime(new Date(2026, 0, 6, 12))
  expect(fulfilment.table()).toBeNull()
  // The page for the payment was left open.
  vi.spyOn(payment.PrepareCheckout.prototype, 'init').mockImplementation(function (this: PrepareCheckout) {
    this.next()
  })
  const asked = vi.spyOn(fulfilment, 'show_delivery_mode').mockReturnValue()
  const sent = vi.spyOn(sending, 'sendOrder').mockResolvedValue()
  cart.isForTable = true
  checkout.prepareCartCheckout()
  expect([asked.mock.calls.length, sent.mock.calls.length]).toEqual([1, 0])
  vi.useRealTimers()
})

test('a time is chosen for what was in the cart then: another window may have ordered it since', () => {
  const pay = vi.spyOn(checkout, 'prepareCartCheckout').mockImplementation(() => {})
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const picker = vi.spyOn(orderingTimes, 'showTimeslotPicker').mockResolvedValue()
  checkout.showDateTimePickerForm()
  const choose = picker.mock.lastCall?.[0]?.callback
  choose?.({ ref: 'asap' })
  cart.lines = []
  choose?.({ ref: 'cancel' })
  expect([pay.mock.calls.length, told.mock.calls.length]).toEqual([1, 0])
  choose?.({ ref: 'asap' })
  expect([pay.mock.calls.length, told.mock.calls.length]).toEqual([1, 1])
  pay.mockRestore()
})

test('an address that no map knows can be paid for where there are no postcodes', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ status: 'ZERO_RESULTS' })))
  const [home] = userAddresses.addresses
  const at = (country_code: string) => {
    Object.assign(home ?? {}, { postal_code: '', country_code })
    return customer.cart_get_user_address()
  }
  expect(await at('HK')).toMatchObject({ address1: '1 High St', country: 'HK' })
  expect(await at('GB')).toEqual({ error: { message: 'Address search returned no results.' } })
  state.json_AboutInfo = { collection_only: 'true' }
  cart.orderType = 'Collection'
  expect(await at('GB')).toBe(false)
  vi.unstubAllGlobals()
})

test('nobody pays for a delivery without an address, though collected orders need none', async () => {
  state.json_AboutInfo = { collection_only: 'true', ordering_fulfilment_types: 3 }
  userAddresses.addresses = []
  const sent = vi.spyOn(sending, 'sendOrderInfo').mockResolvedValue(false)
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  await paymentRoutes.cart_pay_paypal()
  expect([told.mock.lastCall?.[0], sent.mock.calls.length]).toEqual(['Address Not Found', 0])
  cart.orderType = 'Collection'
  await paymentRoutes.cart_pay_paypal()
  expect([told.mock.calls.length, sent.mock.calls.length]).toEqual([1, 1])
})

const gateway = (cards: string[], more: object = { id: 3 }) =>
  JSON.stringify([{ type: 'hosted', cards, transaction_fee: 2, ...more }])

test.each<[about: object, account: object, methods: string[]]>([
  [{}, {}, ['cash']],
  [{ cash_disable: 1, paypal_enabled: 'true', allow_pay_by_phone: 1 }, {}, []],
  [{ paypal_enabled: true }, { paypal_card: '1' }, ['paypal', 'paypal_card', 'cash']],
  [
    { paypal_enabled: true, allow_pay_by_phone: true },
    { paypal_card: 1, payment_gateways: gateway(['visa', 'paypal', 'master']) },
    ['paypal', 'gateway paypal', 'gateway card visa,master', 'cash', 'phone'],
  ],
  [{ cash_disable: '1' }, { payment_gateways: gateway(['paypal']) }, ['gateway paypal']],
  [{}, { payment_gateways: gateway(['visa'], {}) }, ['cash']],
  [{}, { payment_gateways: '[{' }, ['cash']],
  [{}, { payment_gateways: '[{"id":"3","cards":null}]' }, ['cash']],
])('about %j and account %j offer %j', (about, account, methods) => {
  state.json_AboutInfo = { ...about }
  setAccountTab(account)
  const offered = paymentMethods.getAccountPaymentMethods()
  expect(offered.map(({ ref, subType, cards }) => [ref, subType, cards].filter(Boolean).join(' '))).toEqual(
    methods,
  )
})

test('a card gateway charges whole hundredths, its own fee last', () => {
  const purchase = (fee: number) =>
    purchaseOf('91', { id: 3, title: 'Card', cards: [], transaction_fee: fee }, address)
  cart.deliveryArea = { deliveryCost: 2.5 }
  expect(purchase(0)).toMatchObject({
    action_id: 91,
    items: [{ id: 7, title: 'Pizza', price: 500, qty: 1 }, { price: 500 }],
    fees: [],
    delivery: { type: 'delivery', price: 250, address },
    price: 1250,
    user: { firstname: 'Ann', lastname: 'Lee' },
  })
  expect(purchase(2)).toMatchObject({ fees: [{ ref: 'transaction_fee', value: 25 }], price: 1275 })

  state.json_AboutInfo = { collection_discount: '10' }
  Object.assign(cart, { lines: [line('20.00')], orderType: 'Collection' })
  cart.specialOffer = { type: 'fixed', value: '2.00' }
  state.redeem_discount_value = 1.24
  expect(purchase(0)).toMatchObject({
    fees: [
      { ref: 'loyalty_discount', value: -124 },
      { ref: 'special_offer', value: -200 },
      { ref: 'collection_discount', value: -200 },
    ],
    delivery: { type: 'collection' },
    price: 2000 - 124 - 200 - 200,
  })
})

test('PayPal lists what is taken off, each dish and its own fee', () => {
  state.json_AboutInfo = { collection_discount: '10', paypal_fee: '3.4', allow_tips: 1 }
  const lines = [line('20.00', { note: 'hot' }), line('', { name: 'Salt &amp; pepper' })]
  Object.assign(cart, { lines, orderType: 'Collection', tip: 3.24 })
  state.redeem_discount_value = 1.24
  expect(paypalLines().map(({ name, amount, desc }) => [name, amount, desc])).toEqual([
    ['Loyalty Discount', -1.24, undefined],
    ['Collection Discount', -2, undefined],
    ['Pizza', '20.00', 'hot'],
    ['Salt & pepper', 0, 'Salt & pepper'],
    ['Tip', 3.24, undefined],
    ['PayPal fee', 0.68, undefined],
  ])
})

test('an order that is too small is refused in the words of the owner', async () => {
  const key = 'alert-cart-minimum-order|title|minimum order not met'
  localiseText.setLanguageStrings({ [key]: { custom: "that isn't enough" } })
  state.json_AboutInfo = { minimum_order: '10.01' }
  await checkout.onCheckoutOrder()
  await vi.waitFor(() => expect(document.body.textContent).toContain("That Isn't Enough"))
  localiseText.setLanguageStrings()
})

test('who has completed the contact data and goes on to pay is not led back to the cart again', async () => {
  userSession.setSession({ userId: 1, userAccessToken: 'a' })
  // Without a choice it is collected.
  cart.fulfilment = null
  // The checkout button rests for a second after a tap.
  vi.useFakeTimers({ now: Date.now() + 5000, toFake: ['Date'] })
  state.returnToCartUntil = new Date(Date.now() + 60_000)
  const pay = vi.spyOn(checkout, 'doPayment').mockReturnValue()
  await checkout.onCheckoutOrder()
  expect([pay.mock.calls.length, state.returnToCartUntil]).toEqual([1, false])
  // Another window has ordered it all.
  cart.lines = []
  vi.setSystemTime(Date.now() + 5000)
  await checkout.onCheckoutOrder()
  expect(pay).toHaveBeenCalledOnce()
  // The owner has switched all orders off.
  const told = vi.spyOn(alerts, 'alertSorry').mockReturnValue({} as never)
  state.json_AboutInfo = { ordering_fulfilment_types: '0' }
  vi.setSystemTime(Date.now() + 5000)
  await checkout.onCheckoutOrder()
  expect([pay.mock.calls.length, told.mock.calls.length]).toEqual([1, 1])
  pay.mockRestore()
  vi.useRealTimers()
})

test('an order that failed has used up the offer for the first one, and the cart shows the price of the next', async () => {
  state.firstOffer = { type: 'fixed', value: '2.00' }
  let shown = pricing.getTotaltoPay()
  const redraw = () => (shown = pricing.getTotaltoPay())
  cart.events.on('change', redraw)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  expect(shown).toBe(8)
  expect(await sending.sendOrderInfo(0, true, true)).toBe(false)
  expect(shown).toBe(10)
  cart.events.off('change', redraw)
})

test('the customer pays the order that the cart has shown, also when another window has stored it anew', () => {
  const send = vi.spyOn(sending, 'sendOrder').mockResolvedValue()
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const pay = (lines: CartItem[]) => {
    vi.spyOn(payment.PrepareCheckout.prototype, 'init').mockImplementation(function (this: PrepareCheckout) {
      cart.lines = lines
      this.next()
    })
    checkout.prepareCartCheckout()
  }
  pay(structuredClone(cart.lines))
  expect([send.mock.calls.length, told.mock.calls.length]).toEqual([1, 0])
  pay([line('5.00')])
  expect([send.mock.calls.length, told.mock.calls.length]).toEqual([1, 1])
})

test.each([
  ['was spent on another phone', '0.00', 'Your Order Has Changed', 0],
  ['is still there', '3.50', undefined, 1],
  ['can’t be told', undefined, 'We could not check your loyalty credit', 0],
])('credit that %s', async (_, balance, message, orders) => {
  const send = vi.spyOn(sending, 'sendOrder').mockReset().mockResolvedValue()
  const told: unknown[] = []
  vi.spyOn(alerts, 'alert').mockImplementation((title) => (told.push(title), null))
  vi.spyOn(alerts, 'alertSorry').mockImplementation((text) => (told.push(text), null as never))
  vi.spyOn(payment.PrepareCheckout.prototype, 'init').mockImplementation(function (this: PrepareCheckout) {
    this.next()
  })
  vi.spyOn(userProfile, 'fetchDetails').mockImplementation(({ onError } = {}) => {
    state.addToLoyalty = true
    if (balance) loyaltyCredit.account_setLoyalty(balance)
    else onError?.()
    return Promise.resolve()
  })
  state.redeem_discount_value = 3.5
  checkout.prepareCartCheckout()
  await vi.waitFor(() => expect(told.length + send.mock.calls.length).toBe(1))
  expect([told, send.mock.calls.length]).toEqual([message ? [expect.stringContaining(message)] : [], orders])
})

/** Numbers from 0 to 1, the same ones in every run. */
function randomOf(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
}

test('card, PayPal and the order itself come to what the cart shows, whatever is in it', () => {
  const random = randomOf(7)
  const pick = <T>(...choices: T[]) => choices[Math.floor(random() * choices.length)] as T
  const money = (most: number) => prices.add_point_value(random() * most)
  // Services that are paid through take no part of a yen.
  let unit = 1
  const written = (amount: string) => (unit === 1 ? amount : '2')
  const offer = () =>
    pick<Offer>(
      { type: 'fixed', value: pick(money(8), written('1,20')) },
      { type: 'percent', value: pick<string | number>(5, '12,5') },
    )
  const sumOf = (amounts: unknown[]) => amounts.reduce((sum: number, one) => sum + (readAmount(one) ?? 0), 0)
  const pence = (amount: unknown) => Math.round(Number((readAmount(amount)! * 100).toFixed(4)))
  let paid = 0
  for (let round = 0; round < 3000; round++) {
    const fee = pick('', '2.5', '3.4')
    unit = pick(1, 1, 100)
    state.currency = { symbol: '&pound;', decimal_places: unit === 1 ? '2' : '0', decimal_separator: '.' }
    state.json_AboutInfo = {
      shipping_cost: pick('', written('2,50'), money(4)),
      shipping_free_price: pick('', '15.00'),
      collection_discount: pick<string | number>('', '10%', 5, 7.5),
      tax_fee: pick('', '20', '7.25'),
      allow_tips: '1',
      paypal_fee: fee,
    }
    setAccountTab({
      payment_gateways: JSON.stringify([{ type: 'hosted', id: 3, cards: [], transaction_fee: fee }]),
    })
    Object.assign(cart, {
      lines: Array.from({ length: pick(1, 2, 5) }, () => line(pick(money(12), written('1,050.10')))),
      orderType: pick('Home Delivery', 'Collection'),
      specialOffer: pick<Offer | false>(false, offer()),
      tip: pick('', money(3)),
    })
    state.firstOffer = pick<Offer | false>(false, offer())
    state.redeem_discount_value = pick(0, 0, Number(money(10)))
    const shown = pence(prices.formatPriceForDisplay(pricing.getTotaltoPay(cart.orderType)))
    // That is an order for which nobody asks how it is paid.
    if (shown === 0) continue
    paid++

    const purchase = purchaseOf(1, paymentMethods.getAccountPaymentGateway(), address)
    const cardFee = purchase.fees?.find(({ ref }) => ref === 'transaction_fee')?.value ?? 0

    const items = paypalLines()
    const paypalFee = items.find(({ name }) => name === 'PayPal fee')?.amount ?? 0
    const { PAYMENTREQUEST_0_AMT: charged } = expressCheckout({ currency: 'GBP', items })

    local.setItem('current_cash_mode', 'gateway')
    const {
      total_price,
      delivery_price,
      fees,
      discounts = [],
      redeem_info,
      transaction_fee,
    } = order() as {
      total_price: string
      delivery_price?: string
      fees: { value: number }[]
      discounts?: { value: string }[]
      redeem_info?: { discount: number }
      transaction_fee?: string
    }
    const added = sumOf([total_price, delivery_price, ...fees.map(({ value }) => value)])
    const taken = sumOf([redeem_info?.discount, ...discounts.map(({ value }) => value)])
    const came = [purchase.price - cardFee, pence(charged) - pence(paypalFee), pence(inCents(added - taken))]
    const isWhole = [...came, cardFee, pence(charged)].every((one) => one % unit === 0)
    if (isWhole && came.every((one) => one === shown) && pence(transaction_fee ?? 0) === cardFee) continue
    const circumstances = JSON.stringify([state.json_AboutInfo, cart, state.redeem_discount_value])
    expect.fail(`${String(shown)} became ${came.join()}, fee ${String(cardFee)}: ${circumstances}`)
  }
  expect(paid).toBeGreaterThan(2000)
})
