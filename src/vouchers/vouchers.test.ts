import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { openPages } from '../shell/page.ts'
import { openTestApp, page } from '../shell/testApp.fixture.ts'
import { shareNames } from '../services/share.ts'
import { alerts } from '../ui/alerts.ts'
import { couponScreen } from './couponScreen.ts'
import { feature } from './feature.ts'
import { CouponModel, LoyaltyCardModel } from './models.ts'
import { insetOf } from './stampGrid.ts'

const sent: Record<string, string>[] = []
/** What the user was told, and has closed. */
const told: string[] = []
let answer: () => Promise<Response>

beforeEach(() => {
  vi.useFakeTimers()
  sent.length = 0
  told.length = 0
  vi.spyOn(alerts, 'alert').mockImplementation((title, message, closed) => {
    told.push(`${title}: ${message}`)
    closed?.()
    return null
  })
  // With the phone's own scanner.
  vi.spyOn(platformInfo, 'isNative').mockReturnValue(true)
  vi.stubGlobal('fetch', (url: string, { body }: { body: URLSearchParams }) => {
    if (!/Data\.php/.test(url)) return Promise.resolve(new Response('{}'))
    sent.push(Object.fromEntries(body))
    return answer()
  })
})

afterEach(() => {
  vi.useRealTimers()
  delete calls.scan
})

const answers = (value: unknown) => {
  answer = () => Promise.resolve(new Response(JSON.stringify(value)))
}
const shown = () => document.body.textContent.replace(/\s+/g, ' ')
const wait = () => vi.advanceTimersByTimeAsync(600)

async function tap(text: string) {
  const names = [...document.querySelectorAll<HTMLElement>('button, .voucher_name')]
  names.findLast((one) => one.textContent.trim() === text)?.click()
  await wait()
}

async function openTab(name: string, reply: unknown) {
  answers(reply)
  await openTestApp([page('7', { name, label: 'Offers' })], {
    features: [{ tabTypes: feature.tabTypes }],
  })
  await wait()
}

test('records are read as loosely as the server writes them', () => {
  const redeemed = ['true', 1, '1', true, 'false', 0, '0', undefined].map(
    (value) => new CouponModel({ redeemed: value }).redeemed,
  )
  expect(redeemed).toEqual([true, true, true, true, false, false, false, false])
  expect(new CouponModel({ passcode: null, startDate: 'soon' })).toMatchObject({
    passcode: '',
    startDate: undefined,
  })

  const card = new LoyaltyCardModel({
    stamps: '1,000 stamps',
    stampsEarned: 1,
    expiryDate: '2015-01-01 19:00:37',
    midpoints: { 2: { title: 'Tea' } },
  })
  expect(card).toMatchObject({ stamps: 1000, id: 0 })
  expect(card.expiryDate?.getTime()).toBe(new Date(2015, 0, 1, 19, 0, 37).getTime())
  expect(new CouponModel({ expiryDate: '0000-00-00 00:00:00' }).expiryDate).toBeUndefined()
  expect(card.getMidpointOffer()).toEqual({ title: 'Tea' })
  card.stamp()
  expect(card.getMidpointOffer()).toBeUndefined()
  expect(new LoyaltyCardModel({ midpoints: null }).getMidpointOffer()).toBeUndefined()
  expect(new LoyaltyCardModel({ stamps: 2, stampsEarned: 3 }).isReadyForRedeem()).toBe(true)
})

test.each([
  { width: 375, stamps: 3, inset: 37.5 },
  { width: 375, stamps: 5, inset: 37.5 },
  { width: 400, stamps: 4, inset: 50 },
  { width: 320, stamps: 10, inset: 10 },
  { width: 300, stamps: 10, inset: 50 },
])('$stamps stamps in $width px begin at $inset px', ({ width, stamps, inset }) => {
  expect(insetOf(stamps, width)).toBe(inset)
})

test('a scanned code that is refused changes nothing; the right one redeems, and the list loads on the way back', async () => {
  const coupons = [
    { id: 1, name: 'Tea', passcode: 'x' },
    { id: 2, name: 'Cake' },
  ]
  await openTab('coupon', { coupons })
  await tap('Tea')
  calls.scan = (success) => success({ text: 'code' })
  answers({ error: 'invalid_passcode' })
  await tap('Redeem')
  await tap('Redeem with QR')
  expect(sent.at(-1)).toMatchObject({ tabId: '7', userId: '', 'redeem[id]': '1', 'redeem[pass]': 'code' })
  expect(told.at(-1)).toContain('Sorry: Invalid qr code.')
  answers({})
  await tap('Redeem')
  await tap('Redeem with QR')
  expect(told.at(-1)).toBe('Success: The coupon has been redeemed!')
  expect(shown()).toContain('Redeemed!')

  const before = sent.length
  answers({ coupons })
  await tap('Back')
  expect(sent.slice(before)).toEqual([expect.objectContaining({ limit: '25' })])
  expect(openPages()).toEqual([])
})

test('a coupon that was redeemed elsewhere has no more button once it is refused', async () => {
  const tea = { id: 1, name: 'Tea' }
  const cake = { id: 2, name: 'Cake' }
  await openTab('coupon', { coupons: [tea, cake] })
  await tap('Tea')
  const replies = [{ error: 'already_redeemed' }, { coupons: [{ ...tea, redeemed: 1 }, cake] }]
  answer = () => Promise.resolve(Response.json(replies.shift()))
  await tap('Redeem')
  await tap('Redeem')
  expect(told.at(-1)).toContain('Could not complete your request')
  expect(openPages().at(-1)?.el.querySelector('.voucher_redeem')?.textContent?.trim()).toBe('Redeemed')
})

test('a single card stands in place of the list, and the list is back when there are more', async () => {
  const card = { id: 3, name: 'Tea card', stamps: 2, stampsEarned: 2 }
  await openTab('loyaltyCard', { loyaltyCards: [card] })
  document.querySelector<HTMLElement>('.stamps')?.click()
  await wait()
  await tap('Redeem with QR')
  expect(told.at(-1)).toContain('Scan failed')
  // The form is still there for the passcode.
  await tap('Redeem')
  expect(told.at(-1)).toContain('staff to redeem this offer.')
  expect(sent).toHaveLength(1)

  document.querySelector<HTMLElement>('.stamps')?.click()
  await wait()
  document.querySelector<HTMLInputElement>('input[name="passcode"]')!.value = '2580'
  const soup = { id: 4, name: 'Soup card', stamps: 5 }
  answers({ loyaltyCards: [{ ...card, stampsEarned: 0 }, soup] })
  await tap('Redeem')
  expect(sent.at(-2)).toMatchObject({ 'redeem[cardId]': '3', 'redeem[pass]': '2580' })
  expect(document.querySelector('.stamps')).toBeNull()
  expect(shown()).toMatch(/Tea card 0 \/ 2.*Soup card 0 \/ 5/)
})

test('who comes back to a tab or to the phone on another day finds the coupons of that day', async () => {
  answers({ coupons: [{ id: 1, name: 'Monday cake' }] })
  const app = await openTestApp([page('7', { name: 'coupon' }), page('8')], {
    features: [{ tabTypes: feature.tabTypes }],
  })
  const leaveAndReturn = async () => {
    app.setActiveItem(1)
    app.setActiveItem(0)
    await wait()
  }
  await leaveAndReturn()
  expect(sent).toHaveLength(1)
  answers({ coupons: [{ id: 2, name: 'Tuesday pie' }] })
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000)
  await leaveAndReturn()
  expect(shown()).toContain('Tuesday pie')

  // The phone wakes up with the tab in front, and finds its connection later.
  const wake = async () => {
    window.dispatchEvent(new Event('visibilitychange'))
    await wait()
  }
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000)
  answer = () => Promise.reject(new TypeError())
  await wake()
  expect(shown()).toContain('Tuesday pie')
  answers({ coupons: [{ id: 3, name: 'Wednesday tart' }] })
  await wake()
  expect(shown()).toContain('Wednesday tart')

  // One that knows of it says nothing, and loads as soon as it can.
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000)
  const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const count = sent.length
  await wake()
  expect(sent).toHaveLength(count)
  // Browsers may be wrong about it: a look at the tab asks all the same.
  answer = () => Promise.reject(new TypeError())
  await leaveAndReturn()
  expect(shown()).toContain('Wednesday tart')
  expect(told).toEqual([])
  line.mockRestore()
  answers({ coupons: [{ id: 4, name: 'Thursday bun' }] })
  window.dispatchEvent(new Event('online'))
  await wait()
  expect(shown()).toContain('Thursday bun')
})

test('a coupon under the hands of the staff is shown as redeemed, though its list has loaded meanwhile', async () => {
  const tea = { id: 1, name: 'Tea' }
  await openTab('coupon', { coupons: [tea] })
  await tap('Redeem')
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000)
  window.dispatchEvent(new Event('visibilitychange'))
  await wait()
  const replies = [{}, { coupons: [{ ...tea, redeemed: 1 }] }]
  answer = () => Promise.resolve(Response.json(replies.shift()))
  await tap('Redeem')
  expect(told.at(-1)).toBe('Success: The coupon has been redeemed!')
  expect(document.querySelector('.voucher_redeem')?.textContent?.trim()).toBe('Redeemed')
})

test('the server says why it has no coupons', async () => {
  await openTab('coupon', { error: 'closed', message: 'Back on Monday' })
  expect(told).toEqual(['Error: Back on Monday'])
  answer = () => Promise.reject(new TypeError())
  await tap('Try Again')
  expect(told.at(-1)).toBe('Error: An error occured while loading the coupons.')
})

test('shares the stamps that have been earned', async () => {
  const launched = vi.spyOn(shareNames, 'launchSocialPopup').mockReturnValue()
  await openTab('loyaltyCard', { loyaltyCards: [{ name: 'Tea card', stamps: 10, stampsEarned: 3 }] })
  state.json_AboutInfo = { business_name: 'Wrenfold' }
  document.querySelector<HTMLElement>('.voucher_share')?.click()
  expect(launched.mock.lastCall?.[0]).toMatchObject({
    shareMessage: '3 of 10 Stamps earned towards Tea card using the Wrenfold app!',
  })
})

test('a patch opens a coupon with no more than the id of its tab, and it can be redeemed', async () => {
  await openTab('coupon', { coupons: [] })
  couponScreen.open('Offers', new CouponModel({ id: 9, name: 'Tea' }), {
    tabData: { tab_id: '7' },
  })
  await wait()
  answers({})
  await tap('Redeem')
  await tap('Redeem')
  expect(sent.at(-1)).toMatchObject({ tabId: '7', 'redeem[id]': '9' })
  expect(shown()).toContain('Redeemed')
})
