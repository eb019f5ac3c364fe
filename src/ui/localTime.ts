import { state } from '../core/state.ts'
import { dates, type DateLike, type ZonedDate } from './dates.ts'
import { localiseText } from './localiseText.ts'

interface ZoneOptions {
  /** Now when missing. */
  date?: DateLike | undefined
  /** The app's when missing. */
  timezone?: string | undefined
  /** How to read a text. */
  format?: string | undefined
}

interface ZoneTextOptions {
  timezone?: string | undefined
  include_offset?: boolean | undefined
}

/** How screens write a date, with the day or the month first. */
const dateForms = {
  short: { dayFirst: 'DD/MM/YYYY', monthFirst: 'MM/DD/YYYY' },
  long: { dayFirst: 'D MMMM YYYY', monthFirst: 'MMMM D, YYYY' },
  withTime: { dayFirst: 'D MMM YYYY, LT', monthFirst: 'MMM D, YYYY, LT' },
}

const clock12 = 'h:mm A'
const clock24 = 'HH:mm'

/**
 * Times as the app's owner wants them shown, in the app's time zone or the phone's. Screens use `getDate`, unless their own
 * rules name another form.
 */
export const localTime = {
  /** Takes the locale and the clock of the about document. */
  checkLocaleSettings(): void {
    const { time_locale: locale, time_12hr: has12Hours } = state.json_AboutInfo ?? {}
    if (typeof locale === 'string' && locale && locale !== dates.getLocale()) localTime.updateLocale(locale)
    if (has12Hours == null) return
    localTime.updateTimeFormat(has12Hours === true || Number(has12Hours) === 1 ? clock12 : clock24)
  },

  updateLocale(locale: string): void {
    dates.setLocale(locale)
  },

  updateTimeFormat(pattern: string): void {
    dates.setTimeFormat(pattern)
  },

  istimeFormat12hr(): boolean {
    return dates.getTimeFormat() === clock12
  },

  /**
   * Writes a date in the order, the clock and the time zone of the app: "05/03/2026", "5 March 2026" or
   * "5 Mar 2026, 6:30 PM". A text is read as a time on the app's clocks.
   */
  getDate(date: DateLike, form: keyof typeof dateForms = 'short'): string {
    const { dayFirst, monthFirst } = dateForms[form]
    return localTime.formatDateWithAppTimezone(date, localTime.isMonthFirst() ? monthFirst : dayFirst)
  },

  /** For rules that give a pattern. It writes the phone's time, or that of a date from `applyTimezone`; "LT" is the app's clock. */
  getTime(date: DateLike, pattern: string): string {
    if (date instanceof Date) return dates.format(date, pattern)
    // The phone's clocks may skip a time that others show. In UTC every time exists.
    const zone = dates.isWallClock(date) ? 'UTC' : dates.phoneZone()
    return dates.format(dates.inZone(date, zone), pattern)
  },

  /** As `getTime`, with the month first where people write it so. */
  getTimeByCountry(date: DateLike, pattern: string): string {
    return localTime.getTime(date, localTime.dateStringFormatByCountry(pattern))
  },

  /** A text becomes that time on the zone's clocks; anything else stays the same moment, seen in the zone. */
  applyTimezone({ date = new Date(), timezone = appZone(), format }: ZoneOptions = {}): ZonedDate {
    return dates.inZone(date, timezone, format)
  },

  applyLocalTimezone(options: ZoneOptions = {}): ZonedDate {
    return localTime.applyTimezone({ ...options, timezone: dates.phoneZone() })
  },

  /** Changes the given date. */
  momentApplyAppTimezone(date: ZonedDate): ZonedDate {
    return dates.moveToZone(date, appZone())
  },

  /** Changes the given date. */
  momentApplyLocalTimezone(date: ZonedDate): ZonedDate {
    return dates.moveToZone(date, dates.phoneZone())
  },

  /** For rules that read the text back as a local date, or give a pattern: the app's wall clock. */
  formatDateWithAppTimezone(date: DateLike, pattern = 'YYYY/MM/DD HH:mm:ss'): string {
    return dates.format(dates.inZone(date, appZone()), pattern)
  },

  isAppLocal(): boolean {
    return dates.isSameZone(appZone(), dates.phoneZone())
  },

  /** "CET", or "CET (GMT+01:00)". */
  timezoneString({ timezone = appZone(), include_offset = false }: ZoneTextOptions = {}): string {
    return dates.format(dates.inZone(Date.now(), timezone), include_offset ? 'z [(GMT]Z[)]' : 'z')
  },

  /** For screens that show the app's times to somebody elsewhere. */
  timezoneNoticeString(options: ZoneTextOptions = {}): string {
    if (localTime.isAppLocal()) return ''
    return `Times shown in ${localTime.timezoneString({ include_offset: true, ...options })}`
  },

  isMonthFirst(country = localiseText.getCountry()): boolean {
    return ['US', 'UM', 'VI'].includes(country)
  },

  /** For rules that give a pattern: puts the month first where people write it so. "DD/MM/YYYY" becomes "MM/DD/YYYY". */
  dateStringFormatByCountry(pattern: string, country = localiseText.getCountry()): string {
    if (!localTime.isMonthFirst(country)) return pattern
    // Beside an "M", an "m" is the minute.
    const month = pattern.includes('M') ? 'M' : 'm'
    const [days, months, years] = ['dD', month, 'yY'].map((letters) => runOf(pattern, letters))
    if (!days || !months || !years || days.start > months.start || months.start > years.start) return pattern
    return (
      pattern.slice(0, days.start) +
      months.text +
      pattern.slice(days.end, months.start) +
      days.text +
      pattern.slice(months.end)
    )
  },
}

/** The phone's own zone when the app names none that exists. */
function appZone(): string {
  const zone = state.json_AboutInfo?.app_timezone
  return dates.isZone(zone) ? zone : dates.phoneZone()
}

/** The only run of these letters. */
function runOf(pattern: string, letters: string): { text: string; start: number; end: number } | undefined {
  const [run, second] = pattern.matchAll(new RegExp(`[${letters}]+`, 'g'))
  return run && !second ? { text: run[0], start: run.index, end: run.index + run[0].length } : undefined
}
