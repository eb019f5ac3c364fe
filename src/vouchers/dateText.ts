import { localTime } from '../ui/localTime.ts'

/** The phone's day of a date, in the country's order of the pattern. */
export function dateText(date: Date, pattern: 'DD/MM/YYYY' | 'DD/MM/YY'): string {
  return localTime.getTime(date, localTime.dateStringFormatByCountry(pattern))
}
