import { afterEach, expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import { cart } from '../cart/cart.ts'
import { OpeningTimes, openingTimes } from './openingTimes.ts'
import { isTimeOver, noteTimesShown, orderTime } from './orderTime.ts'

const zone = 'Europe/London'
const none: string[] = []

afterEach(() => vi.useRealTimers())

/** Monday is 5 January 2026; times are those of London in winter. */
test.each<[weekly: ((string | null)[] | null)[], open: string[], closed: string[]]>([
  [
    [none, none, none, none, ['18:00', '02:00'], none, none],
    ['2026-01-09T23:30Z', '2026-01-10T01:30Z', '2026-01-10T02:00Z'],
    ['2026-01-09T17:59Z', '2026-01-10T02:01Z', '2026-01-09T01:30Z'],
  ],
  [[none, none, none, none, none, none, ['20:00', '01:00']], ['2026-01-05T00:30Z'], ['2026-01-05T20:30Z']],
  [
    [['12:00', '14:00', '17:00', '22:00']],
    ['2026-01-05T12:00Z', '2026-01-05T14:00:59Z', '2026-01-05T17:30Z'],
    ['2026-01-05T15:00Z', '2026-01-06T12:30Z'],
  ],
  // In summer the clocks of London are an hour ahead.
  [[['09:00', '17:00']], ['2026-07-06T08:00Z'], ['2026-07-06T16:30Z']],
  [[none, none, none, none, none, none, none], [], ['2026-01-05T12:00Z']],
  [
    { 1: { 2: '12:00', 3: '14:00' } } as never,
    ['2026-01-06T12:00Z'],
    ['2026-01-06T15:00Z', '2026-01-05T12:00Z'],
  ],
  [[['00:00', '24:00']], ['2026-01-05T00:00Z', '2026-01-05T23:59Z'], ['2026-01-06T12:00Z']],
  [
    [['09:00', '17:00', null, null], null, [null, null]],
    ['2026-01-05T12:00Z'],
    ['2026-01-05T18:00Z', '2026-01-06T12:00Z', '2026-01-07T12:00Z'],
  ],
])('weekly times %j', (weekly, open, closed) => {
  state.json_AboutInfo = { app_timezone: zone }
  const times = new OpeningTimes()
  expect(times.closureForDate()).toBe(false)
  times.setOpeningTimes(weekly)
  const isClosed = (date: string) =>
    times.closureForDate({ date: new Date(date), module: 'takeaway' }) !== false
  expect([open.map(isClosed), closed.map(isClosed)]).toEqual([open.map(() => false), closed.map(() => true)])
})

test.each([
  [{ enabled: true, from: null, to: null, description: '' }, 'Temporary Closure until further notice.'],
  [
    { enabled: true, from: '2026-01-05 10:00', to: null, description: 'Stocktaking' },
    'Stocktaking until further notice.',
  ],
  [{ enabled: true, from: '2026-01-05 13:00', to: null }, undefined],
  [{ enabled: true, from: null, to: '2026-01-05 12:00' }, undefined],
  [{ enabled: '1', from: null, to: null }, undefined],
])('holiday %j', (holiday, reason) => {
  const times = new OpeningTimes()
  times.setOpeningTimesHoliday([{ enabled: false }, holiday])
  // Noon of 5 January in Auckland, wherever the customer is.
  state.json_AboutInfo = { app_timezone: 'Pacific/Auckland' }
  const closure = times.holidayClosureForDate({ date: new Date('2026-01-04T23:00Z') })
  expect(closure && closure.reason).toBe(reason ?? false)
})

test('an order is checked for the moment of its timeslot', () => {
  vi.useFakeTimers({ now: new Date('2026-01-05T12:00Z') })
  state.json_AboutInfo = { app_timezone: 'America/New_York', order_while_open: '1' }
  openingTimes.setOpeningTimes([['09:00', '17:00']])
  openingTimes.setOpeningTimesHoliday(null)
  cart.timeslot = 'asap'
  expect(orderTime.takeaway_closureForOrderTime()).toMatchObject({ reason: 'Outside of opening times.' })
  cart.timeslot = { startTime: '2026-01-05T14:00:00Z', endTime: '2026-01-05T14:30:00Z' }
  expect(orderTime.takeaway_closureForOrderTime()).toBe(false)
  noteTimesShown()
  // The customer takes hours to pay.
  vi.setSystemTime(new Date('2026-01-05T14:31Z'))
  expect(isTimeOver()).toBe(true)
  // The phone's clock is fast.
  noteTimesShown()
  expect(isTimeOver()).toBe(false)
  state.json_AboutInfo = { order_while_open: 1 }
  cart.timeslot = null
  expect(orderTime.takeaway_closureForOrderTime()).toBe(false)
  openingTimes.setOpeningTimes(null)
})
