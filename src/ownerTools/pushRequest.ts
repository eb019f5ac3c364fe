import { settings } from '../core/settings.ts'
import { localTime } from '../ui/localTime.ts'

/** What the form holds. Days that are not ticked are null, dates and times that are not chosen empty. */
export interface PushValues {
  message: string
  push_type: 'now' | 'one_time' | 'reccuring'
  /** "18:30" */
  time: string
  /** "Mon Dec 21 2026" */
  start_date: string
  end_date: string
  postcode: string
  /** In kilometres. */
  circleRadius: number
  [day: string]: unknown
}

export interface Place {
  lat: number
  lng: number
}

export const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

/** The request for a push, and what it must not lack. */
export const pushRequest = {
  /** What the owner still has to do before it can be sent. */
  problemOf(values: PushValues): string | undefined {
    const { message, push_type: type, time, start_date, end_date } = values
    if (type === 'now') return message ? undefined : 'Please add a message.'
    const needed = [message, time, start_date]
    if (type === 'reccuring') needed.push(end_date, tickedDays(values).join())
    return needed.every(Boolean) ? undefined : 'Please enter required data.'
  },

  /** In the order that the service expects. With a place, only the phones around it are told. */
  formOf(values: PushValues, place?: Place): Record<string, unknown> {
    const { push_type: type } = values
    return {
      appcode: settings.appcode,
      push_id: 0,
      message: values.message,
      ...timesOf[type](values),
      location: place ? 'on' : 'off',
      tag_exc_json: '[]',
      tag_inc_json: '[]',
      meta_weekdays: type === 'reccuring' ? tickedDays(values) : undefined,
      locations: place && circleText(place, values.circleRadius),
    }
  },
}

const timesOf: Record<PushValues['push_type'], (values: PushValues) => Record<string, unknown>> = {
  now: () => ({ now: 'now', push_recurring: 0, meta_repeat_weeks: 1 }),
  one_time: ({ start_date, time }) => ({
    push_recurring: 0,
    push_date: dateText(start_date),
    push_time: time,
    meta_repeat_weeks: 1,
  }),
  reccuring: ({ start_date, end_date, time }) => ({
    push_recurring: 1,
    push_date: '',
    push_time: '00:00',
    recurring_push_time: time,
    meta_repeat_weeks: 1,
    meta_start_date: dateText(start_date),
    meta_end_date: dateText(end_date),
  }),
}

function tickedDays(values: PushValues): string[] {
  return weekdays.filter((day) => values[day]).map((day) => day.slice(0, 3))
}

function dateText(date: string): string {
  return localTime.getTimeByCountry(new Date(date), 'DD/MM/YYYY')
}

function circleText({ lat, lng }: Place, kilometres: number): string {
  const circleRadius = String(Math.trunc(kilometres * 1000))
  return JSON.stringify({ circle: [{ lat: String(lat), lng: String(lng), circleRadius }], polygon: [] })
}
