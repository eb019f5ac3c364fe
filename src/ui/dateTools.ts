import { own } from '../core/own.ts'
import { localTime } from './localTime.ts'

interface Interval {
  value: number
  unit: string
}

/** What one unit letter adds. Days and longer follow the calendar, the rest is exact. */
const units: Record<string, (date: Date, value: number) => unknown> = {
  y: (date, value) => date.setFullYear(date.getFullYear() + value),
  M: (date, value) => date.setMonth(date.getMonth() + value),
  w: (date, value) => date.setDate(date.getDate() + value * 7),
  d: (date, value) => date.setDate(date.getDate() + value),
  h: (date, value) => date.setTime(date.getTime() + value * 3_600_000),
  m: (date, value) => date.setTime(date.getTime() + value * 60_000),
  s: (date, value) => date.setTime(date.getTime() + value * 1000),
}

const usualFormat = 'YYYY-MM-DD'

/** Date texts and intervals for code that gets them from the builder. To show a date, use `localTime.getDate`. */
export const dateTools = {
  DEFAULT_DATE_FORMAT: usualFormat,
  /** What separates the parts of a date text. A time like "18:30" is one part. */
  REGEX: /[_+\-.,!@#$%^&*()?=;\\/|<>"' \t\n]/,

  /** Moves the date itself by an interval like "1M7d10m". */
  addIntervalString(date: Date, interval: string): Date {
    for (const { value, unit } of dateTools.parseIntervalString(interval) ?? []) {
      own(units, unit)?.(date, value)
    }
    return date
  },

  parseIntervalString(interval: string): Interval[] | null {
    const parts = [...interval.matchAll(/(\d+)[A-Za-z]*([A-Za-z])/g)]
    return parts.length > 0 ? parts.map(([, value, unit = '']) => ({ value: Number(value), unit })) : null
  },

  /** "01/07/2003" by "DD/MM/YYYY" is "07/01/2003" by "MM/DD/YYYY". */
  changeDateStringFormat(text: string, pattern: string, wanted: string): string {
    const values = text.split(dateTools.REGEX)
    return pattern
      .split(dateTools.REGEX)
      .reduce(
        (result, token, position) => (token ? result.replace(token, () => values[position] ?? '') : result),
        wanted,
      )
  },

  /** In the order of the app's country. */
  changeDateStringFormatByLocale(text: string, pattern = usualFormat): string {
    const wanted = localTime.dateStringFormatByCountry(pattern)
    return wanted === pattern ? text : dateTools.changeDateStringFormat(text, pattern, wanted)
  },
}
