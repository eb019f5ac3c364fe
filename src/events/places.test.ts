import { expect, test, vi } from 'vitest'
import { localiseText } from '../ui/localiseText.ts'
import { eventContent } from './eventContent.ts'
import { EventPage } from './eventPage.ts'
import { placesOf, priceOf, takePlaces, takesBookings, timeslotsOf } from './places.ts'
import type { EventRecord } from './types.ts'

const event = (more: Partial<EventRecord>): EventRecord => ({ event_id: 1, event_name: 'Jazz', ...more })

test.each([
  [{ slots: '-1', bookable: '3' }, 3],
  [{ slots: 2, bookable: 5 }, 2],
  [{ slots: -1, bookable: '30' }, 20],
  [{ slots: '0', bookable: '4' }, 0],
  [{ slots: '4', bookable: null }, 0],
])('of an event with %o a user can book %i places', (more, limit) => {
  expect(placesOf(event(more)).limit).toBe(limit)
})

test('an event takes bookings unless it lacks its figures or is closed', () => {
  const open = { slots: '5', booked: '0', bookable: '1' }
  const closed = [
    { slots: false },
    { slots: undefined },
    { booked: undefined },
    { bookable: '0' },
    { bookable: 0 },
  ]
  for (const booked of ['0', null, '']) expect(takesBookings(event({ ...open, booked }))).toBe(true)
  for (const more of closed)
    expect(takesBookings(event({ ...open, ...more } as Partial<EventRecord>))).toBe(false)
})

test.each([undefined, null, false, ''])('an event with %o for its timeslots has none', (timeslots) => {
  expect(timeslotsOf(event({ timeslots } as Partial<EventRecord>))).toEqual([])
})

test('a timeslot is chosen only of an event that is booked in the app: the first to be had, of a booking its own', () => {
  const timeslots = [
    { id: 0, from: '09:00', slots: '0', booked: '0' },
    { id: 1, from: '10:00', slots: '3', booked: '0' },
    { id: 2, from: '12:00', slots: '3', booked: '1' },
  ]
  const chosen = (bookable: string, areBookings = false) =>
    new EventPage(event({ slots: '5', booked: '1', bookable, timeslots }), { areBookings }).timeslot
  expect([chosen('2'), chosen('0'), chosen('2', true)]).toEqual([timeslots[1], undefined, timeslots[2]])
})

test('a booked timeslot counts by its own figures', () => {
  const slot = { id: 1, from: '10:00', slots: '5', booked: false }
  const endless = { id: 2, from: '12:00', slots: '-1', booked: 0 }
  const all = event({ slots: '9', bookable: '4', booked: '1' })
  expect(placesOf(all, slot)).toEqual({ left: 5, limit: 4, isBooked: false })
  takePlaces(slot, 2)
  takePlaces(endless, 2)
  expect(placesOf(all, slot)).toEqual({ left: 3, limit: 3, isBooked: false })
  expect(placesOf(all, endless).left).toBe(-1)
  expect(priceOf(event({ booking_price: '12.1' }), 3)).toBe(36.3)
  expect(priceOf(event({ booking_price: '1,250.00' }), 2)).toBe(2500)
})

test('the content of an event is asked for again after a web page in its place', async () => {
  const jazz = event({})
  const pages = ['<!doctype html>Hotel guests log in here', '{"content":[{"type":"html"}]}']
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(pages.shift())))
  expect(await eventContent.complete(jazz)).toBe(false)
  expect(await eventContent.complete(jazz)).toBe(true)
  expect(jazz.content).toHaveLength(1)
})

test("the owner's text names the event, its day and the times of one that is booked elsewhere", () => {
  const timeslots = [{ id: 1, from: '14:00', to: '15:30' }]
  const jazz = event({ event_name: 'Jazz <b>& $& Tea', event_date: '2024-3-05', timeslots, bookable: '0' })
  const text = '[EventName] on [EventDate], [EventDate]:[TimeSlots]'
  const start = 'Jazz &lt;b&gt;&amp; $&amp; Tea on 05/03/2024, 05/03/2024:'
  localiseText.setCountry('GB')
  expect(eventContent.fill(text, jazz)).toBe(`${start}<ul><li>14:00-15:30</li></ul>`)
  expect(eventContent.fill(text, { ...jazz, bookable: 2 })).toBe(start)
  localiseText.setCountry('US')
  expect(eventContent.fill('[EventDate]', jazz)).toBe('03/05/2024')
})
