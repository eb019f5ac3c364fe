import { deviceId } from '../core/device.ts'
import { isRecord, recordsIn } from '../core/isRecord.ts'
import { hasError, jsonOf, patience, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { alerts } from '../ui/alerts.ts'
import { localTime } from '../ui/localTime.ts'
import { addMonths, monthOf, monthsBetween, readDay } from './days.ts'
import type { EventRecord } from './types.ts'

export interface EventsQuery {
  /**
   * The month that is looked at; the current one when missing. The answer begins a month earlier, and on the way back two
   * months, since a calendar shows days of the months around it.
   */
  month?: string
  direction?: 'forward' | 'back'
  range?: '12-month' | '4-month' | '3-month'
  /** Leaves out what was before this day of the first month, such as "05". */
  day?: string
  /** Only the events of this day. */
  forDay?: string | undefined
  /** Ask the service in any case. */
  forceReload?: boolean
  /** Whether somebody still waits for the answer: nobody else is told of a failure. */
  isWatched?: () => boolean
}

/** A stretch of time that the service was asked for. */
interface Span {
  month: string
  range: string
  day: string | undefined
}

/** The events of one tab. It keeps the last answer in memory, and has one request on its way at most. */
export class Repository {
  private readonly tabId: string | undefined
  /** "user" asks for the bookings of this device, "tab" for the events of the tab. */
  private readonly tabType: string
  private known: { span: Span; events: EventRecord[] } | undefined
  private running: Promise<Reply> | undefined
  private abort = new AbortController()

  constructor({ tabId, tabType }: { tabId: string | undefined; tabType: string }) {
    this.tabId = tabId
    this.tabType = tabType
  }

  /** Undefined when the events can't be had, or when a later question has replaced this one. */
  async getData(query: EventsQuery = {}): Promise<EventRecord[] | undefined> {
    // The answer on its way may have that day.
    if (query.forDay && !query.forceReload) await this.running
    return this.recall(query) ?? this.fetch(query)
  }

  private recall({ forDay, forceReload, ...query }: EventsQuery): EventRecord[] | undefined {
    if (forceReload || !this.known || this.known.events.length === 0) return undefined
    const { span, events } = this.known
    if (!forDay) return span.month === firstMonth(query) ? events : undefined
    const found = eventsOn(forDay, events)
    return found.length > 0 || covers(span, forDay) ? found : undefined
  }

  private async fetch(query: EventsQuery): Promise<EventRecord[] | undefined> {
    const { forDay, day, range = '12-month', isWatched = () => true } = query
    const span: Span = { month: firstMonth(query), range, day: forDay ? undefined : day }
    const form = {
      action: this.tabType,
      appcode: settings.appcode,
      tab_id: this.tabId,
      uuid: deviceId(),
      ...span,
    }
    this.abort.abort()
    const { signal } = (this.abort = new AbortController())
    this.running = request(`${settings.serviceURL}getBooking.php`, { form, signal, timeout: patience })
    const reply = await this.running
    if (signal.aborted) return undefined

    const json = jsonOf(reply)
    const answer: unknown = Array.isArray(json) ? (json[0] ?? {}) : json
    if (!isRecord(answer) || hasError(answer)) {
      if (isWatched()) tellFailure(json !== undefined)
      return undefined
    }
    const events = recordsIn<EventRecord>(answer.events)
    this.known = { span, events }
    return forDay ? eventsOn(forDay, events) : upcomingFirst(events, answer.action === 'user')
  }
}

/** Whether the event's day has passed where the phone is. Without a date it never does. */
export function isPrevious({ event_date }: EventRecord): boolean {
  const day = readDay(event_date)
  return day !== '' && day < localTime.getTime(new Date(), 'YYYY-MM-DD')
}

export function currentMonth(): string {
  return monthOf(localTime.formatDateWithAppTimezone(new Date(), 'YYYY-MM-DD'))
}

/** The first month of the answer. */
function firstMonth({ forDay, month = currentMonth(), direction = 'forward' }: EventsQuery): string {
  if (forDay) return monthOf(forDay)
  return addMonths(month, direction === 'forward' ? -1 : -2)
}

function covers({ month, range, day = '1' }: Span, wanted: string): boolean {
  const months = monthsBetween(month, monthOf(wanted))
  if (months === 0) return Number(wanted.slice(-2)) >= Number(day)
  return months > 0 && months < parseInt(range)
}

function eventsOn(day: string, events: readonly EventRecord[]): EventRecord[] {
  return events.filter(({ event_date }) => readDay(event_date) === day)
}

/** What is over comes last, the latest of it first. Bookings come with the latest first, too. */
function upcomingFirst(events: readonly EventRecord[], areBookings: boolean): EventRecord[] {
  const upcoming = events.filter((event) => !isPrevious(event))
  return [...(areBookings ? upcoming.reverse() : upcoming), ...events.filter(isPrevious).reverse()]
}

function tellFailure(hasAnswer: boolean): void {
  if (hasAnswer) alerts.alertApiError(128)
  else alerts.alertConnectionError(226)
}
