import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loyaltyStore } from './loyaltyStore.ts'
import { messages } from './messages.ts'
import { redeemChecks } from './redeemChecks.ts'
import { wording } from './wording.ts'

let told: unknown[] | undefined

beforeEach(() => {
  told = undefined
  vi.spyOn(messages, 'tell').mockImplementation((...message) => (told = message))
})
afterEach(() => localStorage.clear())

test('totals are worded with those that there are', () => {
  const words = (...values: Parameters<typeof wording.amounts>) => wording.amounts(...values)
  expect(words({ points: '1', checkins: 2, qrscans: 0, social_shares: 3 }, 'You have', '!')).toBe(
    'You have 1 point, 2 check-ins, 3 social shares!',
  )
  expect(words({ points: 0, social_shares: 4 }, '', '', 'Nothing yet')).toBe('Nothing yet')
  expect(words({ qrscans: 1 })).toBe(' 1 QR scan')
  expect(words({ points: '1,000' })).toBe(' 1000 points')
})

test('what was spent and earned is told line by line', () => {
  expect(wording.spent({ points: '190', checkins: 0 })).toBe('You spent:[newline] 190 Points [newline]')
  const before = { points: 10, checkins: 2, social_shares: 0 }
  expect(wording.earned(before, { points: '15', checkins: 2, social_shares: 1 })).toBe(
    'You have earned:[newline]+5 Points[newline]+1 Social Share [newline]',
  )
  expect(wording.added({ points: 30, checkins: 0 })).toBe('You have earned:[newline]+30 Points [newline]')
  loyaltyStore.saveTab('7', { user: { points: 10, checkins: 2, qrscans: 0 } })
  const after = { points: 15, checkins: 3, qrscans: 0 }
  expect(wording.forShare(after, 'I got [points]! [points]', '7')).toBe(
    'I got +5 Points, +1 Check-In! [points]',
  )
  expect(wording.forShare(after, null, 7)).toBe('+5 Points, +1 Check-In')
})

test.each([
  [{ points: '', password: 'x' }, 'Points must be a number. [newline]'],
  [{ points: '0', checkins: 0, qrscans: 0 }, 'Please check the redeem values and try again. [newline]'],
  [{ points: '-5', password: 'x' }, 'Please check the redeem values and try again. [newline]'],
  [{ points: '5', password: '' }, 'Password required to redeem this offer [newline]'],
  [{ points: '0', password: 'x' }, undefined],
  [{ points: '12 please', password: 'x' }, undefined],
])('the form’s values %j: %s', (values, problem) => {
  expect(redeemChecks.canBeSent(values, true)).toBe(!problem)
  expect(told).toEqual(problem && ['Sorry', problem])
})

const known = {
  password: '4321',
  userPoints: { points: 100, checkins: 0, qrscans: 0 },
  offerPointPrice: null,
}
const tooDear = ['Sorry', 'More Points are required to redeem this offer. [newline]']

test.each([
  ['too many points, before the code is looked at', known, { points: 120, password: '?' }, tooDear],
  [
    'an offer that also costs a check-in',
    offer({ points: 50, checkins: 1 }),
    { points: 50, password: '4321' },
    false,
  ],
  ['a wrong code', known, { points: 50, password: '1' }, ['Error', 'Wrong!']],
  [
    'a tab without a code',
    { ...known, password: undefined },
    { points: 5, password: 'undefined' },
    ['Error', 'Wrong!'],
  ],
  [
    'an award beyond the totals',
    { ...known, redeem_mode: 'award' as const },
    { points: 1000, password: '4321' },
    true,
  ],
  ['a redemption that is covered', offer({ points: 100 }), { points: '100', password: '4321' }, true],
])('%s', (_, conditions, entered, result) => {
  expect(redeemChecks.isAllowed(conditions, entered, false, 'Wrong!')).toBe(result === true)
  expect(told).toEqual(Array.isArray(result) ? result : undefined)
})

function offer(price: object) {
  return { ...known, offerPointPrice: { checkins: 0, qrscans: 0, ...price } }
}
