import type { ZonedDate } from '../ui/dates.ts'
import { localTime } from '../ui/localTime.ts'
import { addDays, readDay } from './days.ts'
import type { EventRecord, EventTimeslot } from './types.ts'

/** Hours and minutes of a time, which may have seconds; empty for none. */
export function readTime(text: string | null | undefined): string {
  const [, hours = '', minutes] = /^(\d{1,2}):(\d\d)/.exec(text ?? '') ?? []
  return minutes ? `${hours.padStart(2, '0')}:${minutes}` : ''
}

/** "14:00 - 15:30" in the app's clock. */
export function timeslotText({ from, to }: EventTimeslot): string {
  const times = new Set([from, to].map(readTime).filter(Boolean))
  return [...times].map((time) => localTime.getTime(time, 'LT')).join(' - ')
}

/** Whether an event, or the timeslot of it, has begun. One without a time is on all day. */
export function hasBegun(event: EventRecord, timeslot?: EventTimeslot): boolean {
  const { day, begin } = timesOf(event, timeslot)
  return day !== '' && inBusiness(day, begin || '23:59').getTime() < Date.now()
}

/**
 * When an event begins and ends, on the phone's clocks. It may end after midnight; without an end it takes an hour, without
 * any time the whole day.
 */
export function phoneTimes(event: EventRecord, timeslot?: EventTimeslot): { start: string; end: string } {
  const { day, begin, close } = timesOf(event, timeslot)
  const start = inBusiness(day, begin || '00:00')
  if (!begin) return { start: onPhone(start), end: onPhone(inBusiness(addDays(day, 1), '00:00')) }
  const end = close
    ? inBusiness(close < begin ? addDays(day, 1) : day, close)
    : localTime.applyTimezone({ date: start.getTime() + 3_600_000 })
  return { start: onPhone(start), end: onPhone(end) }
}

/** Day, start and end of an event, or of the timeslot of it. */
function timesOf({ event_date, event_time_from, event_time_to }: EventRecord, timeslot?: EventTimeslot) {
  const [opening = '', closing = ''] = [event_time_from, event_time_to].map(readTime)
  const [begin = '', close = ''] = timeslot ? [timeslot.from, timeslot.to].map(readTime) : [opening, closing]
  const day = readDay(event_date)
  // Databases write "00:00" to "00:00" for what is on all day.
  if (!timeslot && begin === '00:00' && close === begin) return { day, begin: '', close: '' }
  // A party from 22:00 to 03:00 has its timeslot at 00:30 on the next day.
  const isAfterMidnight = begin < closing && closing < opening
  return { day: day && isAfterMidnight ? addDays(day, 1) : day, begin, close }
}

/** The moment when the clocks of the business show this. */
function inBusiness(day: string, time: string): ZonedDate {
  return localTime.applyTimezone({ date: `${day} ${time}` })
}

function onPhone(date: ZonedDate): string {
  return localTime.getTime(localTime.momentApplyLocalTimezone(date), 'YYYY-MM-DD HH:mm:ss')
}
