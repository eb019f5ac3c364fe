import { expect, test, vi } from 'vitest'
import { isBlocked } from '../../core/blocked.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { storedJson } from '../../core/storedJson.ts'
import { payment } from '../../payment/index.ts'
import { userSession } from '../../services/session.ts'
import { Panel, SelectField } from '../../screen/index.ts'
import { navigate } from '../../shell/navigate.ts'
import { alerts } from '../../ui/alerts.ts'
import { cart } from '../cart/cart.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import type { CartItem } from '../types.ts'
import { customer } from './customer.ts'
import { paymentRoutes } from './paymentRoutes.ts'
import { sending } from './sending.ts'
import { thankYou } from './thankYou.ts'
import { thisOrder } from './thisOrder.ts'

test('no second order can be made while a card payment is prepared', async () => {
  const blocked: boolean[] = []
  vi.spyOn(sending, 'sendOrderInfo').mockResolvedValue(5)
  vi.spyOn(userSession, 'refreshAccessToken').mockImplementation(async () => {
    await Promise.resolve()
    blocked.push(isBlocked())
    return true
  })
  vi.spyOn(customer, 'cart_get_user_address').mockImplementation(async () => {
    await Promise.resolve()
    blocked.push(isBlocked())
    return { address1: '1 High St' }
  })
  const checkout = vi.spyOn(payment.Checkout, 'checkoutWithPurchaseData').mockReturnValue({} as never)
  await paymentRoutes.cart_pay_gateway({ ref: 'gateway', title: 'Card' })
  expect(blocked).toEqual([true, true])
  expect(checkout).toHaveBeenCalledOnce()
})

const line = (id: string) =>
  ({ id, name: `Dish ${id}`, price: '5.00', ordered_price: '5.00', note: '' }) as CartItem

test('what came into the cart after the payment stays, and is not among the past orders', () => {
  localStorage.clear()
  vi.spyOn(navigate, 'changeToTab').mockReturnValue(undefined)
  cart.lines = [line('1'), line('1'), line('2')]
  paymentRoutes.cart_pay_complete('EC-1', [line('1')])
  expect(cart.lines.map(({ id }) => id)).toEqual(['1', '2'])
  expect(storedJson('prev_orders')).toMatchObject([{ items: [{ id: '1' }] }])
  expect(local.getItem('takeaway_OrderCreated')).toContain('Dish 2')
  paymentRoutes.cart_pay_complete()
  expect([cart.lines, local.getItem('takeaway_OrderCreated')]).toEqual([[], null])
})

test('what was paid leaves the cart with its tip, also when the menu has changed meanwhile', () => {
  localStorage.clear()
  vi.spyOn(navigate, 'changeToTab').mockReturnValue(undefined)
  cart.lines = [line('1')]
  const { content } = thisOrder()
  // An order that got no answer before an update of the player must not go out again unasked.
  expect(content).toContain('{"id":"1","name":"Dish 1","price":"5.00","note":"","selectedOptions":[]}')
  cart.lines = [{ ...line('1'), name: 'Soup of today', price: '6.00' }, line('2')]
  expect(thisOrder().content).toContain(content[0])
  Object.assign(cart, { tip: 5, note: 'Ring twice' })
  paymentRoutes.cart_pay_complete('EC-1', [line('1')])
  expect([cart.lines.map(({ id }) => id), cart.tip, cart.note]).toEqual([['2'], 0, ''])
})

test('who has paid sees the past orders, but not in the middle of a form', () => {
  const opened = vi.spyOn(navigate, 'changeToTab').mockReset().mockReturnValue(undefined)
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  // A menu with its outlets may be such a page.
  const page = new Panel({ fullscreen: true, items: [new SelectField({ name: 'location' })] })
  page.show()
  paymentRoutes.cart_pay_complete()
  paymentRoutes.cart_pay_complete(undefined, [], true)
  expect([opened.mock.calls.length, told.mock.calls.length]).toEqual([1, 1])
  page.destroy()
})

test.each([
  ['its payment', 2],
  ['staff confirm it', 3],
] as const)('an order that is refused before %s says why', async (_, status) => {
  const shown = vi.spyOn(thankYou, 'showThankPanel').mockReset().mockReturnValue()
  const refusal = [{ order_status: 'error', order_icon: '/no.png', order_message: 'Kitchen closed' }]
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(refusal)))
  expect(await sending.sendOrderInfo(status)).toBe(false)
  expect(shown).toHaveBeenCalledExactlyOnceWith('/no.png', 'Kitchen closed')
})

test('nobody is thanked for an order that is refused without a word', async () => {
  const shown = vi.spyOn(thankYou, 'showThankPanel').mockReturnValue()
  const told = vi.spyOn(alerts, 'alertApiError').mockReturnValue(null as never)
  vi.stubGlobal('fetch', () =>
    Promise.resolve(Response.json([{ order_status: 'closed', order_message: null }])),
  )
  for (const status of [0, 2] as const) await sending.sendOrderInfo(status, status === 0)
  expect([shown.mock.calls.length, told.mock.calls.length]).toEqual([0, 2])
})

const changes: [what: string, change: () => void][] = [
  ['the cart', () => (cart.lines = [line('1'), line('2')])],
  ['the price', () => (cart.tip = 2)],
  ['the location', () => local.setItem('takeaway_locationID', '2')],
  ['the customer', () => userSession.setSession({ userId: 43, userAccessToken: 'a' })],
]
test.each(changes)('no payment opens when another window has changed %s meanwhile', async (_, change) => {
  const told = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const checkout = vi.spyOn(payment.Checkout, 'checkoutWithPurchaseData').mockReturnValue({} as never)
  vi.spyOn(customer, 'cart_get_user_address').mockResolvedValue({ address1: '1 High St' })
  vi.spyOn(userSession, 'refreshAccessToken').mockResolvedValue(true)
  userSession.setSession({ userId: 42, userAccessToken: 'a' })
  cart.lines = [line('1')]
  state.json_AboutInfo = { allow_tips: 1 }
  vi.spyOn(sending, 'sendOrderInfo').mockImplementation(async () => {
    await Promise.resolve()
    change()
    return 5
  })
  expect(await paymentRoutes.cart_pay_gateway({ ref: 'gateway', title: 'Card' })).toBe(false)
  expect(checkout).not.toHaveBeenCalled()
  expect(told.mock.lastCall?.[0]).toBe('Your Order Has Changed')
})

test('a served order takes its own dishes along, not what has come into the cart meanwhile', async () => {
  vi.spyOn(thankYou, 'showThankPanel').mockReturnValue()
  cart.lines = [line('1')]
  vi.stubGlobal('fetch', () => {
    cart.lines = [line('1'), line('2')]
    return Promise.resolve(Response.json([{ order_status: 'success', order_id: 5 }]))
  })
  expect(await sending.sendOrderInfo(0, true, true)).toBe(5)
  expect(cart.lines.map(({ id }) => id)).toEqual(['2'])
})

test('an answer that comes after the logout brings no credit to the next customer', async () => {
  localStorage.clear()
  vi.spyOn(thankYou, 'showThankPanel').mockReturnValue()
  Object.assign(cart, { lines: [line('1')], paymentType: 'cash' })
  const order = async (change: () => void) => {
    vi.stubGlobal('fetch', () => {
      change()
      return Promise.resolve(
        Response.json([{ order_status: 'success', order_id: 5, loyalty_available: 3.5 }]),
      )
    })
    await sending.sendOrderInfo(0)
    return loyaltyCredit.account_getLoyalty()
  }
  userSession.setSession({ userId: 42, userAccessToken: 'a' })
  expect(await order(() => userSession.clearSession())).toBe(0)
  expect(await order(() => {})).toBe(3.5)
})
