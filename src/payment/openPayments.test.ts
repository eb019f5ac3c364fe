import { beforeEach, expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { openPayments } from './openPayments.ts'
import type { PaypalOptions } from './types.ts'

const once = { key: 'order', content: ['soup', 'cake'], name: 'your order' }
const paid = [{ id: '5' }]
const payment: PaypalOptions = { custom: 77, callback_reference: 'cart_pay_complete', once, paid }

/** What the service says of each payment; nothing for no answer. */
let ends: Record<string, boolean | undefined>
let done: unknown[]

beforeEach(() => {
  localStorage.clear()
  ends = {}
  done = []
  state.json_ProductAdded_forShopping = []
  calls.cart_pay_complete = (paid) => done.push(paid, state.redeem_discount_value, state.addToLoyalty)
  calls.basket_purchaseCompleted = (paid) => done.push('basket', paid)
  vi.spyOn(alerts, 'alert').mockImplementation((title) => (done.push(title), null))
  vi.stubGlobal('fetch', (_: string, { body }: { body: URLSearchParams }) => {
    const isPaid = ends[body.get('action_id') ?? '']
    if (isPaid === undefined) return Promise.reject(new TypeError())
    return Promise.resolve(Response.json({ success: true, paypal_payment_success: isPaid }))
  })
})

test('a payment is completed once, with what it has paid, however often it was unpaid before', async () => {
  Object.assign(state, { redeem_discount_value: 3.5, addToLoyalty: 1.2 })
  openPayments.add(payment)
  Object.assign(state, { redeem_discount_value: 0, addToLoyalty: false })
  ends = { 77: false }
  await openPayments.check()
  expect(await openPayments.settle(once)).toBe('unpaid')
  expect(done).toEqual([])
  ends = { 77: true }
  const both = [openPayments.settle(once), openPayments.settle(once)]
  expect(await Promise.all(both)).toEqual(['paid', 'paid'])
  expect(done).toEqual([paid, 3.5, 1.2])
  expect(await openPayments.settle(once)).toBe('unpaid')
})

test('only payments for the same are asked about before the next order', async () => {
  openPayments.add(payment)
  openPayments.add({ ...payment, custom: 78, once: { ...once, key: 'shop' } })
  expect(await openPayments.settle({ ...once, content: ['tea', 'cake'] })).toBe('unknown')
  expect(await openPayments.settle({ ...once, content: ['tea'] })).toBe('unpaid')
})

test('an unpaid one is forgotten after some hours, but not without an answer', async () => {
  const now = vi.spyOn(Date, 'now')
  openPayments.add(payment)
  now.mockReturnValue(Date.now() + 7 * 60 * 60_000)
  expect(await openPayments.settle(once)).toBe('unknown')
  ends = { 77: false }
  expect(await openPayments.settle(once)).toBe('unpaid')
  ends = { 77: true }
  expect(await openPayments.settle(once)).toBe('unpaid')
  now.mockRestore()
})

test('a connection that is back asks at once, also while a question is still open, and its answer counts', async () => {
  vi.useFakeTimers()
  openPayments.add(payment)
  const { fetch } = globalThis
  const answers: (() => void)[] = []
  const silent = vi.fn(() => new Promise((_, reject) => answers.push(() => reject(new TypeError()))))
  vi.stubGlobal('fetch', silent)
  // A payment of this run: no start has found it.
  void openPayments.check()
  window.dispatchEvent(new Event('online'))
  expect(silent).toHaveBeenCalledTimes(2)
  // The first one ends last: it doesn't ask on its own account.
  for (const answer of answers.reverse()) answer()
  await vi.advanceTimersByTimeAsync(14_000)
  expect(silent).toHaveBeenCalledTimes(2)
  vi.stubGlobal('fetch', fetch)
  ends = { 77: true }
  await vi.advanceTimersByTimeAsync(1000)
  expect(done).toHaveLength(3)
  vi.useRealTimers()
})

test('questions without an answer become rarer, and stop after some hours until the connection is back', async () => {
  vi.useFakeTimers()
  openPayments.add(payment)
  const { fetch } = globalThis
  const asked = vi.fn(fetch)
  vi.stubGlobal('fetch', asked)
  const hour = 60 * 60_000
  openPayments.resume()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveBeenCalledTimes(3)
  // Whoever asks in between doesn't have two rows of questions go on.
  await openPayments.check()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveBeenCalledTimes(6)
  await vi.advanceTimersByTimeAsync(12 * hour)
  asked.mockClear()
  await vi.advanceTimersByTimeAsync(48 * hour)
  expect(asked).not.toHaveBeenCalled()
  ends = { 77: true }
  window.dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(0)
  expect(done[0]).toEqual(paid)
  vi.useRealTimers()
})

test.each([
  [true, ['basket', undefined, 'Order Complete']],
  [false, []],
])('an older player has left a payment of the shop: paid %j', async (isPaid, expected) => {
  local.setItem('webappPaypalCallback_actionId', '5501')
  local.setItem('webappPaypalCallback_callbackReference', 'basket_paypalSuccess')
  local.setItem('json_ProductAdded_forShopping', '[{"SKU":"1"}]')
  ends = { 5501: isPaid }
  openPayments.resume()
  // The basket is there while the service is asked.
  expect(state.json_ProductAdded_forShopping).toEqual([{ SKU: '1' }])
  await vi.waitFor(() => expect(local.getItem('webappPaypalCallback_actionId')).toBe(''))
  expect(done).toEqual(expected)
  expect(local.getItem('json_ProductAdded_forShopping')).toBeNull()
})

test('a tab has its basket back from PayPal, unless another window has completed the payment', () => {
  const basket = { custom: 5501, callback_reference: 'basket_paypalSuccess', paid: [{ SKU: '1' }] } as const
  openPayments.add(basket)
  openPayments.resume()
  expect(state.json_ProductAdded_forShopping).toEqual([])
  openPayments.leaveFor(basket)
  openPayments.resume()
  expect(state.json_ProductAdded_forShopping).toEqual([{ SKU: '1' }])

  state.json_ProductAdded_forShopping = []
  openPayments.remove('5501')
  openPayments.resume()
  expect(state.json_ProductAdded_forShopping).toEqual([])
})

test('the basket of the shop outlives a payment for something else, once', () => {
  state.json_ProductAdded_forShopping = [{ SKU: '1' }] as typeof state.json_ProductAdded_forShopping
  openPayments.add(payment)
  openPayments.leaveFor(payment)
  for (const basket of [[{ SKU: '1' }], []]) {
    state.json_ProductAdded_forShopping = []
    openPayments.resume()
    expect(state.json_ProductAdded_forShopping).toEqual(basket)
  }
})

test.each(['before it is back', 'while it asks', 'after it has asked'])(
  'another window completes the payment of a tab %s: the tab says so once, and has nothing left to pay',
  async (moment) => {
    const basket = {
      custom: 5501,
      callback_reference: 'basket_paypalSuccess',
      once,
      paid: [{ SKU: '1' }],
    } as const
    openPayments.add(basket)
    openPayments.leaveFor(basket)
    ends = { 5501: moment !== 'after it has asked' }
    if (moment === 'before it is back') openPayments.remove('5501')
    openPayments.resume()
    if (moment === 'after it has asked') {
      await openPayments.check()
      ends = { 5501: true }
    }
    openPayments.remove('5501')
    expect(await openPayments.settle(once)).toBe('paid')
    await openPayments.check()
    openPayments.resume()
    expect(done).toEqual(['Order Complete'])
    expect(state.json_ProductAdded_forShopping).toEqual([])
  },
)

test('a booking that is found to be paid ends on the page where it was begun', async () => {
  const callback = vi.fn()
  openPayments.add({ custom: 'booking-1', callback_reference: 'submitBooking', callback })
  ends = { 'booking-1': true }
  await openPayments.check()
  expect([callback.mock.calls.length, done]).toEqual([1, ['Booking Complete']])
})

test('a payment waits for the person who has begun it, also when the answer is on its way', async () => {
  const user = (userId?: number) => userSession.setSession(userId ? { userId, userAccessToken: 'a' } : {})
  user(1)
  openPayments.add(payment)
  ends = { 77: true }
  const late = openPayments.check()
  user(2)
  await late
  // The other one finds the same dishes in the cart, and is asked.
  expect(await openPayments.settle(once)).toBe('unknown')
  expect(done).toEqual([])
  user(1)
  expect(await openPayments.settle(once)).toBe('paid')
  expect(done[0]).toEqual(paid)
})
