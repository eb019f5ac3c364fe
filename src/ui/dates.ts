import { TZDateMini } from '@date-fns/tz/date/mini'
import { tzOffset } from '@date-fns/tz/tzOffset'

/**
 * A moment seen in a time zone: an ordinary date whose `getHours`, `getMonth`, ... tell the wall clock of that zone.
 * The zones' rules and the names of months and days are the platform's own.
 */
export type ZonedDate = InstanceType<typeof TZDateMini>

/** Anything that can be read as a date; a text is a wall-clock time. */
export type DateLike = Date | number | string

/** What every screen writes dates in. */
const style: { locale: string; timeFormat: string | undefined } = { locale: 'en', timeFormat: 'h:mm A' }

/** Dates in time zones and patterns, for the other date tools. Screens use `localTime`. */
export const dates = {
  /** The zone of the phone. One that does not know its own names one that there is not. */
  phoneZone(): string {
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
    return dates.isZone(timeZone) ? timeZone : 'UTC'
  },

  /** Many zones have two names: "Asia/Kolkata" is "Asia/Calcutta" on most phones. */
  isSameZone(one: string, other: string): boolean {
    const usualName = (timeZone: string) => Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone
    return one === other || usualName(one) === usualName(other)
  },

  /** "2026-03-05 09:30" or "09:30": what a clock shows, without the zone that it stands in. */
  isWallClock(date: DateLike): boolean {
    return typeof date === 'string' && usualFormat(date) !== undefined
  },

  isZone(zone: unknown): zone is string {
    return typeof zone === 'string' && zone !== '' && !Number.isNaN(tzOffset(zone, new Date()))
  },

  /** The same moment in a zone; a text is read as the time on that zone's clocks. */
  inZone(date: DateLike, zone: string, format?: string): ZonedDate {
    const instant = typeof date === 'string' ? read(date, zone, format) : Number(date)
    return new TZDateMini(instant, zone)
  },

  /** Moves the given date itself. */
  moveToZone(date: ZonedDate, zone: string): ZonedDate {
    Object.assign(date, { timeZone: zone })
    date.setTime(date.getTime())
    return date
  },

  /** Writes the fields of a date by a pattern; nothing for a date that could not be read. */
  format(date: Date, pattern: string): string {
    if (Number.isNaN(date.getTime())) return ''
    return pattern
      .replaceAll('LT', () => dates.getTimeFormat())
      .replace(written, (token) => (writers[token] ? writers[token](date) : token.slice(1, -1)))
  },

  getLocale(): string {
    return style.locale
  },

  /** Takes the locale's own time format with it. A name that is none changes nothing. */
  setLocale(locale: string): void {
    try {
      Intl.getCanonicalLocales(locale)
      style.locale = locale
      // Found out when it is asked for: it takes a phone some time.
      style.timeFormat = undefined
    } catch {
      console.warn(`There is no locale "${locale}"`)
    }
  },

  getTimeFormat(): string {
    return (style.timeFormat ??= timeFormatOf(style.locale))
  },

  setTimeFormat(pattern: string): void {
    style.timeFormat = pattern
  },
}

const writers: Record<string, (date: Date) => string> = {
  YYYY: (date) => pad(date.getFullYear(), 4),
  YY: (date) => pad(date.getFullYear() % 100),
  MMMM: (date) => named(date, { month: 'long' }),
  MMM: (date) => named(date, { month: 'short' }),
  MM: (date) => pad(date.getMonth() + 1),
  M: (date) => String(date.getMonth() + 1),
  DD: (date) => pad(date.getDate()),
  D: (date) => String(date.getDate()),
  dddd: (date) => named(date, { weekday: 'long' }),
  ddd: (date) => named(date, { weekday: 'short' }),
  HH: (date) => pad(date.getHours()),
  H: (date) => String(date.getHours()),
  hh: (date) => pad(date.getHours() % 12 || 12),
  h: (date) => String(date.getHours() % 12 || 12),
  mm: (date) => pad(date.getMinutes()),
  ss: (date) => pad(date.getSeconds()),
  A: (date) => (date.getHours() < 12 ? 'AM' : 'PM'),
  Z: offsetText,
  z: zoneName,
  // The letters of row templates.
  Y: (date) => pad(date.getFullYear(), 4),
  y: (date) => pad(date.getFullYear() % 100),
  m: (date) => pad(date.getMonth() + 1),
  d: (date) => pad(date.getDate()),
}
/** The tokens, longest first, and literal text in square brackets. */
const written = new RegExp(
  `\\[[^\\]]*\\]|${Object.keys(writers)
    .sort((a, b) => b.length - a.length)
    .join('|')}`,
  'g',
)

function pad(number: number, length = 2): string {
  return String(number).padStart(length, '0')
}

function zoneOf(date: Date): string {
  return (date instanceof TZDateMini && date.timeZone) || dates.phoneZone()
}

function named(date: Date, options: Intl.DateTimeFormatOptions): string {
  const timeZone = zoneOf(date)
  const key = [style.locale, timeZone, options.month, options.weekday].join()
  // Persian has a calendar of its own, with other months.
  const rules = { ...options, timeZone, calendar: 'gregory' }
  const format = namings.get(key) ?? new Intl.DateTimeFormat(style.locale, rules)
  namings.set(key, format)
  return format.format(date.getTime())
}

/** A phone takes a while to make one, and long lists write a month in every row. */
const namings = new Map<string, Intl.DateTimeFormat>()

function offsetText(date: Date): string {
  const minutes = Math.abs(date.getTimezoneOffset())
  const sign = date.getTimezoneOffset() > 0 ? '-' : '+'
  return `${sign}${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}`
}

/** Each variety of English knows the abbreviations of its own part of the world and gives offsets for the others. */
function zoneName(date: Date): string {
  let name = ''
  for (const locale of ['en-US', 'en-GB', 'en-AU', 'en-IN', 'en-ZA']) {
    const parts = new Intl.DateTimeFormat(locale, { timeZone: zoneOf(date), timeZoneName: 'short' })
    name = parts.formatToParts(date.getTime()).find((part) => part.type === 'timeZoneName')?.value ?? ''
    if (!/\d/.test(name)) return name
  }
  return name
}

/** How a locale writes five past nine in the morning, as a pattern. */
function timeFormatOf(locale: string): string {
  const clock = new Intl.DateTimeFormat(locale, { timeStyle: 'short', numberingSystem: 'latn' })
  const has12Hours = clock.resolvedOptions().hour12
  return clock
    .formatToParts(new Date(2000, 0, 1, 9, 5))
    .map(({ type, value }) => {
      if (type === 'hour') return (has12Hours ? 'h' : 'H').repeat(value.length)
      if (type === 'minute') return 'mm'
      if (type === 'dayPeriod') return 'A'
      return /\p{L}/u.test(value) ? `[${value}]` : value.replace(/\s/g, ' ')
    })
    .join('')
}

/** What the letters of a format stand for. */
const fieldOf: Record<string, string> = {
  YYYY: 'year',
  YY: 'year',
  Y: 'year',
  y: 'year',
  MM: 'month',
  M: 'month',
  m: 'month',
  DD: 'day',
  D: 'day',
  d: 'day',
  HH: 'hour',
  H: 'hour',
  hh: 'hour',
  h: 'hour',
  mm: 'minute',
  ss: 'second',
  A: 'half',
}

/** The instant of a wall-clock time. The numbers of the text belong to the format's letters in their order. */
function read(text: string, zone: string, format = usualFormat(text)): number {
  if (!format) return Date.parse(text)
  const values = text.match(/\d+|[ap]m/gi)
  if (!values) return NaN
  const given: Record<string, string | undefined> = {}
  format.match(written)?.forEach((token, position) => (given[fieldOf[token] ?? ''] = values[position]))

  // A time alone is one of today.
  const today = dates.inZone(Date.now(), zone)
  const isTime = !given.year && !given.month && !given.day
  const year = Number(given.year ?? today.getFullYear())
  const month = Number(given.month ?? (isTime ? today.getMonth() + 1 : 1))
  const day = Number(given.day ?? (isTime ? today.getDate() : 1))
  // Databases write "0000-00-00" where there is none.
  if (month === 0 || day === 0) return NaN
  const hour = Number(given.hour ?? 0)
  const hours = given.half ? (hour % 12) + (/p/i.test(given.half) ? 12 : 0) : hour
  return instantOf(
    Date.UTC(
      year < 100 ? 2000 + year : year,
      month - 1,
      day,
      hours,
      Number(given.minute ?? 0),
      Number(given.second ?? 0),
    ),
    zone,
  )
}

/** For a text without a format. None when it names its own zone or is written in words. */
function usualFormat(text: string): string | undefined {
  if (/^\d{1,2}:\d\d/.test(text)) return /[ap]m/i.test(text) ? 'h:mm A' : 'HH:mm:ss'
  return /^\d{4}\D\d{1,2}\D\d{1,2}(?!.*[Z+-])/.test(text) ? 'YYYY-MM-DD HH:mm:ss' : undefined
}

/** Of a wall-clock time given as if it were UTC. A time that the clocks skip counts by the offset before. */
function instantOf(wall: number, zone: string): number {
  const day = 86_400_000
  const offsets = [wall - day, wall + day].map((around) => tzOffset(zone, new Date(around)) * 60_000)
  const found = offsets.find((offset) => tzOffset(zone, new Date(wall - offset)) * 60_000 === offset)
  return wall - (found ?? offsets[0] ?? 0)
}
