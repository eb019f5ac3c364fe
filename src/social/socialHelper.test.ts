import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { socialFeeds } from './socialHelper.ts'

vi.hoisted(() => (process.env.TZ = 'Europe/Paris'))

beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 10, 12) }))
afterEach(() => vi.useRealTimers())

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

test.each([
  [-hour, 'Just now'],
  [2 * minute - 1, 'Just now'],
  [2 * minute, '2 mins'],
  [hour - 1, '59 mins'],
  [hour, '1h'],
  [day - 1, '23h'],
  [day, '1d'],
  [7 * day - 1, '6d'],
  [7 * day, '03 Mar'],
])('a post that is %i ms old shows "%s"', (age, shown) => {
  expect(socialFeeds.miniStamp(new Date(Date.now() - age))).toBe(shown)
})

test('a post of another year shows it, and the time only when asked for', () => {
  const stamp = 'Fri Dec 05 13:30:00 +0000 2025'
  expect(socialFeeds.miniStamp(stamp)).toBe('05 Dec 25')
  expect(socialFeeds.miniStamp(stamp, true)).toBe('05 Dec 25 at 14:30')
  expect(socialFeeds.miniStamp('some day')).toBe('')
})

test('a tab loads until both of its requests have ended, whatever the others do', () => {
  socialFeeds.startLoading('a')
  socialFeeds.startLoading('b')
  socialFeeds.stopLoading('c', 'info')
  socialFeeds.stopLoading('a', 'info')
  expect(socialFeeds.isLoading('a')).toBe(true)
  socialFeeds.stopLoading('a', 'feed')
  expect(['a', 'b'].map((tab) => socialFeeds.isLoading(tab))).toEqual([false, true])
})
