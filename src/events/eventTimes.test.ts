import { expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { hasBegun, phoneTimes, timeslotText } from './eventTimes.ts'
import type { EventRecord } from './types.ts'

vi.hoisted(() => (process.env.TZ = 'America/New_York'))

const event = (event_date: string, event_time_from?: string, event_time_to?: string): EventRecord => ({
  event_id: 1,
  event_name: 'Jazz',
  event_date,
  event_time_from,
  event_time_to,
})

test.each([
  // The phone's clocks change on 10 March, those of the business on 31 March.
  ['2024-03-09', '18:00', '20:00', '2024-03-09 12:00:00', '2024-03-09 14:00:00'],
  ['2024-3-20', '18:00:00', '20:00:00', '2024-03-20 13:00:00', '2024-03-20 15:00:00'],
  ['2024-03-30', '22:00', '04:00', '2024-03-30 17:00:00', '2024-03-30 22:00:00'],
  ['2024-03-05', '02:00', undefined, '2024-03-04 20:00:00', '2024-03-04 21:00:00'],
  ['2024-03-05', undefined, undefined, '2024-03-04 18:00:00', '2024-03-05 18:00:00'],
  ['2024-03-05', '00:00:00', '00:00', '2024-03-04 18:00:00', '2024-03-05 18:00:00'],
])(
  'an event in Paris on %s from %s to %s enters the phone at its own moment',
  (day, from, to, start, end) => {
    state.json_AboutInfo = { app_timezone: 'Europe/Paris' }
    expect(phoneTimes(event(day, from, to))).toEqual({ start, end })
  },
)

test('an event is over by the clocks of the business, whatever seconds its times have', () => {
  state.json_AboutInfo = { app_timezone: 'Europe/Paris' }
  vi.useFakeTimers({ now: new Date('2024-03-05T17:30:00Z') })
  const slot = (from: string) => ({ id: 1, from })
  expect(hasBegun(event('2024-03-05', '18:00:00'))).toBe(true)
  expect(hasBegun(event('2024-03-05', '19:00'))).toBe(false)
  expect(hasBegun(event('2024-03-05', '19:00'), slot('18:15'))).toBe(true)
  expect(hasBegun(event('2024-03-05'))).toBe(false)
  expect(hasBegun(event('2024-03-04'))).toBe(true)
  // After midnight, of a party that has begun.
  const party = event('2024-03-05', '18:00', '03:00')
  expect([hasBegun(party, slot('18:15')), hasBegun(party, slot('00:30'))]).toEqual([true, false])
  expect(phoneTimes(party, slot('00:30')).start).toBe('2024-03-05 18:30:00')
  expect(hasBegun(event(''))).toBe(false)
  // Clocks in New York skip this time today; the event's own don't.
  vi.setSystemTime(new Date('2024-03-10T12:00:00Z'))
  expect(timeslotText({ id: 1, from: '02:30', to: '02:30:00' })).toBe('2:30 AM')
  vi.useRealTimers()
})
