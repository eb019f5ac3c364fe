import { beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import { userAddresses, type PaymentAddress } from '../addresses/index.ts'
import { phone } from '../bridge/phone.ts'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { browser, type BrowserOpenOptions } from '../services/browser.ts'
import { alerts } from '../ui/alerts.ts'
import type { Once } from '../ui/unanswered.ts'
import { addressForms } from './addressForms.ts'
import { cardLogos, inRows } from './cardLogos.ts'
import { cardForms } from './creditCard.ts'
import { payment, paypal, type PaymentMethod, type PurchaseData } from './index.ts'

vi.mock('../bridge/phone.ts', async (original) => ({ ...(await original<object>()), phone: vi.fn() }))

const pages = `${settings.serviceURL2}services/payment/`
const paypalPages = `${settings.serviceURL2}api/payment/paypal_`
const ann: PaymentAddress = { name: 'Ann Lee', address1: '3 Lock Cottages', city: 'Harrowby', country: 'GB' }

/** Replies by the end of the address, and what was sent there. */
let replies: Record<string, unknown>
let sent: Record<string, Record<string, string>>
let opened: BrowserOpenOptions | undefined
let told: unknown[]
let closeBrowser: MockInstance

beforeEach(() => {
  localStorage.clear()
  userAddresses.clearAddresses()
  replies = {}
  sent = {}
  opened = undefined
  told = []
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => {
    const url = new URL(address)
    const path = url.pathname.split('/').at(-1) ?? ''
    sent[path] = Object.fromEntries((init.body as URLSearchParams | undefined) ?? url.searchParams)
    const reply = replies[path]
    return reply === undefined ? Promise.reject(new Error()) : Promise.resolve(Response.json(reply))
  })
  vi.spyOn(browser, 'open').mockImplementation((options) => {
    opened = options
    return undefined
  })
  closeBrowser = vi.spyOn(browser, 'close').mockImplementation(() => opened?.onClose?.())
  vi.spyOn(alerts, 'alert').mockImplementation((title, message) => {
    told.push(`${title}: ${message}`)
    return null
  })
  vi.spyOn(alerts, 'alertApiError').mockImplementation((number) => void told.push(number) as never)
  vi.spyOn(alerts, 'alertConnectionError').mockImplementation((number) => void told.push(number) as never)
  usePhone(undefined)
})

function usePhone(platform: 'iOS' | 'Android' | undefined, plugin?: object): void {
  vi.spyOn(platformInfo, 'getNativeOS').mockReturnValue(platform ?? null)
  vi.spyOn(platformInfo, 'getDeviceOS').mockReturnValue(platform ?? null)
  vi.mocked(phone).mockReturnValue(platform && { plugins: { BraintreePlugin: plugin as never } })
}

test.each<[string, Partial<PaymentMethod>, string, object | false, string]>([
  ['a hosted gateway', { subType: 'card' }, 'Home Delivery', { type: 'hosted' }, ''],
  ['no gateway', { ref: 'cash' }, 'Home Delivery', false, ''],
  ['a card, delivered', { subType: 'card' }, 'Home Delivery', {}, 'delivery billing'],
  ['a card, collected', { subType: 'card' }, 'COLLECTION', {}, 'billing'],
  [
    'no billing address needed',
    { subType: 'card' },
    'Home Delivery',
    { requires_billing_address: '0' },
    'delivery',
  ],
  ['cash without flags', { ref: 'cash' }, 'Home Delivery', {}, 'delivery'],
  ['PayPal in a browser', { subType: 'paypal' }, 'Home Delivery', {}, ''],
])('what a checkout asks for: %s', async (_, method, orderType, gateway, steps) => {
  const asked: string[] = []
  const answer = (name: string) =>
    function (this: { options: { successFn?: (address: PaymentAddress) => void } }) {
      asked.push(name)
      this.options.successFn?.(ann)
      return Promise.resolve()
    }
  vi.spyOn(addressForms.Address.prototype, 'init').mockImplementation(answer('delivery'))
  vi.spyOn(addressForms.BillingAddress.prototype, 'init').mockImplementation(answer('billing'))
  const only: PaymentMethod = { ref: 'gateway', title: 'Card', ...method }
  const successFn = vi.fn()
  const checkout = new payment.PrepareCheckout({
    orderType,
    paymentMethods: [only],
    gateway: gateway && {
      id: 1,
      title: '',
      cards: [],
      type: 'sdk_braintree',
      requires_billing_address: 1,
      ...gateway,
    },
    successFn,
  })
  expect(local.getItem('current_cash_mode')).toBe(only.ref)
  checkout.init()
  await vi.waitFor(() => expect(successFn).toHaveBeenCalledExactlyOnceWith(only))
  expect(asked.join(' ')).toBe(steps)
})

test.each([
  ['2,5', '0.50 service charge will be applied'],
  ['0', ''],
  [undefined, ''],
])('a method that costs %j per cent says "%s" in the cart', (fee, notice) => {
  calls.getTotaltoPay = () => 20
  const chooser = new payment.SelectMethod({ callingModule: 'cart', paymentMethods: [] })
  expect(chooser.transactionFeeNotice({ ref: 'gateway', title: 'Card', fee })).toBe(notice)
})

test.each([
  [5, [5]],
  [6, [4, 2]],
  [7, [4, 3]],
  [9, [5, 4]],
  [10, [5, 5]],
  [11, [4, 4, 3]],
  [12, [4, 4, 4]],
])('%i cards stand in rows of %j', (count, rows) => {
  expect(inRows(Array(count).fill('visa')).map(({ length }) => length)).toEqual(rows)
  expect(cardLogos(['paypal', 'visa'])).toHaveLength(1)
})

const purchaseData: PurchaseData = {
  action_id: 77,
  items: [{ title: 'Soup', price: 1050, qty: 1 }],
  currency: 'GBP',
  price: 1050,
  delivery: { type: 'delivery' },
  payment: { gateway_id: 1 },
}

/** Uploads the purchase; says what its callbacks were. */
function checkOut(selectedPaymentMethod: Partial<PaymentMethod> = {}, once?: Once) {
  const done: string[] = []
  payment.Checkout.checkoutWithPurchaseData({
    purchaseData,
    opt_checkout: {
      selectedPaymentMethod: { ref: 'gateway', title: 'Card', ...selectedPaymentMethod },
      bypassShippingAddress: true,
      once,
      successFn: () => done.push('paid'),
      closeFn: () => done.push('closed'),
    },
  })
  return done
}

test.each([
  [['checkout.php?', 'complete.php', 'close.php'], 'paid closed'],
  [['complete.php', 'complete.php'], 'paid closed'],
  [['complete.php', 'close.php?error=1'], 'closed'],
  [['close.php?error=0'], 'closed'],
  [[], 'closed'],
])('a gateway that goes over %j has %s', async (locations, expected) => {
  replies['sendPurchase.php'] = { success: true, purchase_id: 5, gateway_type: 'hosted' }
  const done = checkOut()
  await vi.waitFor(() =>
    expect(opened?.url).toBe(
      `${pages}checkout.php?appcode=${settings.appcode}&purchase_id=5&options=1&auth=`,
    ),
  )
  const last = opened
  for (const location of locations) last?.onLocationChange?.(pages + location)
  if (!locations.some((location) => location.startsWith('close'))) last?.onClose?.()
  expect(done.join(' ')).toBe(expected)
})

test.each([
  [false, 'close.php', false],
  [true, 'close.php', true],
  [true, 'close.php?error=1', true],
])('lost connection: %s; after %s, it may be paid: %s', async (isCutOff, location, isUnclear) => {
  replies['sendPurchase.php'] = { success: true, purchase_id: 5, gateway_type: 'hosted' }
  const once = { key: 'unanswered', content: 'Soup', name: 'your order' }
  checkOut({}, once)
  await vi.waitFor(() => expect(opened).toBeDefined())
  opened?.onLocationChange?.(`${pages}checkout.php`)
  if (isCutOff) window.dispatchEvent(new Event('offline'))
  opened?.onLocationChange?.(pages + location)
  expect(local.getItem('unanswered') !== null).toBe(isUnclear)
})

test('a purchase goes with the addresses of the checkout, and nothing opens when the server refuses it', async () => {
  local.setItem('deliveryAddress', JSON.stringify(ann))
  local.setItem('billingAddress', JSON.stringify({ ...ann, name: 'Bill' }))
  replies['sendPurchase.php'] = { success: true }
  checkOut()
  await vi.waitFor(() => expect(told).toEqual([140]))
  expect(opened).toBeUndefined()
  expect(JSON.parse(sent['sendPurchase.php']?.purchaseDataJson ?? '')).toMatchObject({
    delivery: { type: 'delivery', address: ann },
    payment: { gateway_id: 1, address: { name: 'Bill' } },
  })
  // A payment of the next user takes nothing of it along.
  expect(purchaseData.delivery).toEqual({ type: 'delivery' })
})

test('goods go where their customer has said, the next order and all food to the own address', async () => {
  userAddresses.saveDeliveryAddress({ type: 'delivery', line1: '1 Mill Lane' })
  const begin = (callingModule: 'cart' | 'basket') =>
    new payment.PrepareCheckout({ callingModule, paymentMethods: [{ ref: 'gateway', title: 'Card' }] })
  const goesTo = async () => {
    const purchase = new payment.Purchase({ purchaseData })
    await purchase.save()
    return purchase.getDeliveryAddress()
  }
  begin('basket').selectDeliveryAddress(ann)
  expect(await goesTo()).toEqual(ann)
  begin('cart').selectDeliveryAddress(ann)
  expect(await goesTo()).toMatchObject({ address1: '1 Mill Lane' })
})

test('a page that is loaded anew after the payment finds the order paid', async () => {
  replies['sendPurchase.php'] = { success: true, purchase_id: 5 }
  const done = checkOut()
  await vi.waitFor(() => expect(opened).toBeDefined())
  opened?.onLocationChange?.(`${pages}complete.php`)
  window.dispatchEvent(new Event('pagehide'))
  expect(done).toEqual(['paid'])
  window.dispatchEvent(new Event('visibilitychange'))
  opened?.onClose?.()
  expect(done).toEqual(['paid', 'closed'])
})

const card = { cardNumber: '4111111111111111', expirationMonth: '09', expirationYear: '2030', cvv: '012' }

test('a refused card can be corrected, and its number reaches the sheet alone', async () => {
  const answers = [{ userCancelled: true }, { nonce: 'a' }, { nonce: 'b' }]
  const pay = vi.fn((_: object, done: (result: unknown) => void) => done(answers.shift()))
  usePhone('iOS', { initialize: (_: string, ready: () => void) => ready(), payWithCreditCard: pay })
  const form = { init: vi.fn(), destroy: vi.fn() }
  let submit: (details: typeof card) => void = () => {}
  vi.spyOn(cardForms, 'CreditCard').mockImplementation(function ({ successFn }: never) {
    submit = successFn
    return form
  } as never)
  calls.showThankPanel = (_, message) => void told.push(message)
  replies = {
    'sendPurchase.php': { success: true, purchase_id: 5, gateway_type: 'sdk_braintree' },
    'BraintreeToken.php': { success: true, token: 'T' },
    'BraintreeCheckout.php': { order_status: 'error', order_icon: '/no.png', order_message: 'Refused' },
  }
  const done = checkOut({ subType: 'card' })
  await vi.waitFor(() => expect(form.init).toHaveBeenCalled())
  submit(card)
  await vi.waitFor(() => expect(pay).toHaveBeenCalledTimes(1))
  submit(card)
  await vi.waitFor(() => expect(told).toEqual(['Refused']))
  expect([done, form.destroy.mock.calls.length]).toEqual([[], 0])
  replies['BraintreeCheckout.php'] = { order_status: 'success' }
  submit(card)
  await vi.waitFor(() => expect(told.at(-1)).toBe('Payment Success: Thank you for your purchase.'))
  expect([done, form.destroy.mock.calls.length]).toEqual([['paid'], 1])
  expect(pay.mock.calls[0]?.[0]).toEqual({ ...card, amount: '10.50', threedSecurity: false })
  expect(sent['BraintreeCheckout.php']).toEqual({
    amount: '10.50',
    purchase_id: '5',
    'paymentData[nonce]': 'b',
  })
  expect(JSON.stringify([sent, { ...localStorage }])).not.toContain(card.cardNumber)
  delete calls.showThankPanel
})

test('who can’t pay in a browser is told before anything is asked', () => {
  const tell = vi.spyOn(alerts, 'alertSorry')
  const card: PaymentMethod = { ref: 'gateway', title: 'Card', type: 'sdk_braintree', subType: 'card' }
  const successFn = vi.fn()
  for (const paymentMethods of [[card], [{ ...card, subType: 'paypal' as const }, card], []]) {
    new payment.PrepareCheckout({ paymentMethods, successFn }).init()
  }
  expect(tell).toHaveBeenCalledTimes(3)
  expect(successFn).not.toHaveBeenCalled()
  expect(document.querySelector('#select_payment_method_manel')).toBeNull()
})

test('who can pay in one way does, in a phone’s shell and in the builder’s preview', () => {
  const successFn = vi.fn()
  const pay = (method: PaymentMethod) => {
    new payment.PrepareCheckout({ paymentMethods: [method], successFn }).init()
    expect(successFn).toHaveBeenLastCalledWith(method)
  }
  usePhone('iOS', {})
  // The web views of iPads name themselves like those of a computer.
  vi.spyOn(platformInfo, 'getDeviceOS').mockReturnValue(null)
  pay({ ref: 'gateway', title: 'Card', type: 'sdk_braintree', subType: 'card' })
  usePhone(undefined)
  vi.spyOn(platformInfo, 'isSimulator').mockReturnValue(true)
  pay({ ref: 'paypal', title: 'PayPal' })
})

test.each([
  [
    'iOS',
    'delivery',
    { overrideShippingAddress: true, userRecipientName: 'Ann Lee', requireShippingAddress: true },
  ],
  [
    'Android',
    'delivery',
    { overrideShippingAddress: false, userLocality: 'Harrowby', requireShippingAddress: true },
  ],
  ['iOS', 'collection', {}],
] as const)('PayPal in the payment sheet, %s, %s', async (platform, type, expected) => {
  const pay = vi.fn((_: object, __: unknown, fail: (reason: string) => void) => fail('<b>No</b>'))
  usePhone(platform, { initialize: (_: string, ready: () => void) => ready(), payWithPayPalCheckout: pay })
  replies['BraintreeToken.php'] = { success: true, token: 'T' }
  const purchase = new payment.Purchase({
    purchaseData: { ...purchaseData, delivery: { type, address: ann } },
  })
  const outcome = await new payment.Braintree({ method: 'paypal', amount: '10.50', purchase }).pay()
  expect(outcome).toEqual({ ended: 'failed', detail: '<b>No</b>' })
  const options = pay.mock.calls[0]?.[0]
  expect(options).toMatchObject({ amount: '10.50', currency: '', ...expected })
  if (type === 'collection') expect(options).toEqual({ amount: '10.50', currency: '' })
})

test('PayPal gets the lines in cents, their total and the address that there is', async () => {
  replies['paypal_request.php'] = { ACK: 'Failure', L_ERRORCODE0: '10413', L_LONGMESSAGE0: '<img src=x>' }
  const items = [
    { name: 'Soup', amount: '12.499' },
    // PayPal has room for 127 bytes.
    { name: 'Offer', amount: -2.5, desc: 'é'.repeat(70) },
  ]
  expect(await paypal.pay({ currency: 'EUR', items, custom: 77, paymentType: 'card', address: ann })).toBe(
    false,
  )
  expect(told).toEqual(['PayPal Error: Please try again later.<br><br>"10413 : &lt;img src=x&gt;"'])
  expect(sent['paypal_request.php']).toEqual({
    appcode: settings.appcode,
    METHOD: 'SetExpressCheckout',
    VERSION: '98.0',
    PAYMENTREQUEST_0_PAYMENTACTION: 'Sale',
    RETURNURL: `${paypalPages}checkout.php`,
    CANCELURL: `${paypalPages}cancel.php`,
    PAYMENTREQUEST_0_CURRENCYCODE: 'EUR',
    LANDINGPAGE: 'Billing',
    L_PAYMENTREQUEST_0_NAME0: 'Soup',
    L_PAYMENTREQUEST_0_AMT0: '12.5',
    L_PAYMENTREQUEST_0_QTY0: '1',
    L_PAYMENTREQUEST_0_NAME1: 'Offer',
    L_PAYMENTREQUEST_0_AMT1: '-2.5',
    L_PAYMENTREQUEST_0_QTY1: '1',
    L_PAYMENTREQUEST_0_DESC1: 'é'.repeat(63),
    PAYMENTREQUEST_0_AMT: '10',
    ADDROVERRIDE: '1',
    PAYMENTREQUEST_0_SHIPTONAME: 'Ann Lee',
    PAYMENTREQUEST_0_SHIPTOSTREET: '3 Lock Cottages',
    PAYMENTREQUEST_0_SHIPTOCITY: 'Harrowby',
    PAYMENTREQUEST_0_SHIPTOCOUNTRYCODE: 'GB',
    PAYMENTREQUEST_0_SHIPTOZIP: '',
    PAYMENTREQUEST_0_CUSTOM: '77',
  })
  expect(await paypal.pay({ currency: 'GBP' })).toBe(false)
  expect(told).toHaveLength(1)
  const sorry = vi.spyOn(alerts, 'alertSorry').mockReturnValue(null as never)
  expect(await paypal.pay({ currency: false, items })).toBe(false)
  expect(sorry).toHaveBeenCalledExactlyOnceWith('PayPal is not available in this currency.')
})

test('PayPal over the app completes a payment once, and closes its page a little later', async () => {
  vi.useFakeTimers()
  usePhone('iOS')
  replies['paypal_request.php'] = { ACK: 'Success', TOKEN: 'EC-1' }
  const callback = vi.fn()
  await paypal.pay({ itemName: 'Booking', itemAmount: 15, callback })
  expect(opened?.url).toBe(`${settings.paypalCheckoutURL}?cmd=_express-checkout-mobile&token=EC-1`)
  for (let times = 0; times < 2; times++) opened?.onLocationChange?.(`${paypalPages}complete.php`)
  expect(callback).toHaveBeenCalledExactlyOnceWith('EC-1')
  vi.advanceTimersByTime(11_999)
  expect(closeBrowser).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(closeBrowser).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('PayPal does not take the place of the web app when nothing could complete the payment afterwards', async () => {
  replies['paypal_request.php'] = { ACK: 'Success', TOKEN: 'EC-1' }
  // There is room for all but the basket.
  vi.spyOn(local, 'setItem').mockImplementation((key) => {
    if (key === 'basket') throw new DOMException('Full', 'QuotaExceededError')
  })
  const keptForReturn = { basket: '[]' }
  expect(await paypal.pay({ itemName: 'Soup', itemAmount: 10, custom: 77, keptForReturn })).toBe(false)
  expect([opened, told.length]).toEqual([undefined, 1])
})

test('PayPal in place of the web app leaves behind what completes the payment after the return', async () => {
  const frames = vi.spyOn(document.body, 'append').mockReturnValue()
  vi.useFakeTimers()
  replies['paypal_request.php'] = { ACK: 'Success', TOKEN: 'EC-1' }
  const items = [{ name: 'Soup', amount: 10 }]
  const paying = paypal.pay({ items, custom: 77, callback_reference: 'cart_pay_complete' })
  await vi.advanceTimersByTimeAsync(1000)
  await paying
  expect(opened?.mode).toBe('_replace')
  const session = frames.mock.calls.flat().find((one) => one instanceof HTMLIFrameElement)
  expect(session?.src).toBe(
    `${paypalPages}webapp_session.php?redirect_url=${encodeURIComponent(location.href)}`,
  )
  const names = ['actionId', 'callbackReference', 'paymentActionType']
  expect(names.map((name) => local.getItem(`webappPaypalCallback_${name}`))).toEqual([
    '77',
    'cart_pay_complete',
    'false',
  ])
  vi.useRealTimers()
})
