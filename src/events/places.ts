import { recordsIn } from '../core/isRecord.ts'
import { readAmount } from '../core/prices.ts'
import type { EventRecord, EventTimeslot } from './types.ts'

/** What can be booked of an event, or of the timeslot that has been chosen. */
interface Places {
  /** -1 without limit. */
  left: number
  /** How many this user may book now. */
  limit: number
  isBooked: boolean
}

/** Nobody chooses among more. */
const mostPlaces = 20

/** Whether the app takes bookings for the event at all. */
export function takesBookings({ slots, booked, bookable }: EventRecord): boolean {
  const hasSlots = slots != null && slots !== '' && slots !== false
  // Of an event that the user has not booked the service may say null or an empty text.
  return hasSlots && booked !== undefined && !isClosed(bookable)
}

/** The service says "0" for events that are booked elsewhere. */
export function isClosed(bookable: EventRecord['bookable']): boolean {
  return bookable === 0 || bookable === '0'
}

/** The service may say false or an empty text for none. */
export function timeslotsOf({ timeslots }: EventRecord): readonly EventTimeslot[] {
  return recordsIn<EventTimeslot>(timeslots)
}

export function placesOf(event: EventRecord, timeslot?: EventTimeslot): Places {
  const { slots, booked } = timeslot ?? event
  const left = Number(slots ?? 0)
  const bookable = Number(event.bookable ?? 0)
  const limit = Math.min(bookable, left === -1 ? bookable : left, mostPlaces)
  return { left, limit, isBooked: Boolean(Number(booked)) }
}

/** Notes places as taken until the service tells the new figures. */
export function takePlaces(booked: EventRecord | EventTimeslot, count: number): void {
  const left = Number(booked.slots)
  if (left > 0) booked.slots = Math.max(0, left - count)
}

/** Without the dust of binary fractions, which currencies don't have. */
export function priceOf({ booking_price: price }: EventRecord, places: number): number {
  return Number(((readAmount(price) ?? 0) * places).toFixed(3))
}
