import { expect, test, vi } from 'vitest'
import type { FormWidget } from '../forms/index.ts'
import { paypal } from '../payment/index.ts'
import { booking } from './booking.ts'
import { EventPage } from './eventPage.ts'
import type { EventRecord, EventTimeslot } from './types.ts'

test.each([
  [{ message: 'See you there!', error: null }, 'See you there!'],
  [{ message: '' }, 'Successfully booked'],
  [{}, 'Successfully booked'],
])('a booking that is answered with %j ends with "%s"', async (answer, text) => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(answer)))
  const event = { event_id: 1, event_name: 'Jazz', instance_id: 3 }
  const finish = vi.fn()
  const page = { event, placeCount: 1, isAhead: () => true, take: vi.fn(), finish }
  const form = { fields: [], hasLeft: true }
  await booking.submit(page as unknown as EventPage, {}, form as unknown as FormWidget)
  expect(finish).toHaveBeenCalledExactlyOnceWith(text)
})

test('a required group holds a booking up as long as none of its boxes is ticked', async () => {
  const ask = vi.fn(() => Promise.resolve(Response.json({})))
  vi.stubGlobal('fetch', ask)
  let accept: string | null = null
  const terms = { req: true, name: 'terms', parts: [{ shown: true }], read: () => ({ accept }) }
  // The price of an extra that nobody has asked for.
  const fee = { ...terms, isWaiting: true, read: () => ({ terms: '' }) }
  const form = { fields: [terms, fee], hasLeft: true } as unknown as FormWidget
  const page = { event: {}, placeCount: 1, isAhead: () => true, take: vi.fn(), finish: vi.fn() }
  // Another field has a box with the name of the group.
  const values = { terms: ['terms'] }
  const submit = () => booking.submit(page as unknown as EventPage, values, form)
  await submit()
  expect(ask).not.toHaveBeenCalled()
  accept = 'accept'
  await submit()
  expect(ask).toHaveBeenCalledOnce()
})

test('late news of a payment is about the timeslot that was booked, whichever is on show by then', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ action_id: 7 })))
  const [paid, shown] = [{ id: 's1' }, { id: 's2' }]
  const page = new EventPage({ event_id: 1, booking_price: '10' } as EventRecord, { areBookings: false })
  const timeslot = vi.spyOn(page, 'timeslot', 'get').mockReturnValue(paid as EventTimeslot)
  vi.spyOn(paypal, 'pay').mockImplementation(({ callback }) => {
    timeslot.mockReturnValue(shown as EventTimeslot)
    if (callback) callback('')
    return Promise.resolve()
  })
  await booking.submit(page, {}, { fields: [], hasLeft: true } as unknown as FormWidget)
  expect([paid, shown]).toEqual([{ id: 's1', booked: true }, { id: 's2' }])
})
