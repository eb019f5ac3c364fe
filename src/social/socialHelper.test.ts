import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SocialHtmlHelper } from './socialHelper.ts'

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
  expect(SocialHtmlHelper.miniStamp(new Date(Date.now() - age))).toBe(shown)
})

test('a post of another year shows it, and the time only when asked for', () => {
  const stamp = 'Fri Dec 05 13:30:00 +0000 2025'
  expect(SocialHtmlHelper.miniStamp(stamp)).toBe('05 Dec 25')
  expect(SocialHtmlHelper.miniStamp(stamp, true)).toBe('05 Dec 25 at 14:30')
  expect(SocialHtmlHelper.miniStamp('some day')).toBe('')
})

test('a tab loads until both of its requests have ended, whatever the others do', () => {
  SocialHtmlHelper.startLoading('a')
  SocialHtmlHelper.startLoading('b')
  SocialHtmlHelper.stopLoading('c', 'info')
  SocialHtmlHelper.stopLoading('a', 'info')
  expect(SocialHtmlHelper.isLoading('a')).toBe(true)
  SocialHtmlHelper.stopLoading('a', 'feed')
  expect(['a', 'b'].map((tab) => SocialHtmlHelper.isLoading(tab))).toEqual([false, true])
})
