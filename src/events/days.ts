/** Days are texts like "2024-03-05", months like "3-2024", as the service writes them. Neither belongs to a time zone. */

/** The day with its zeros: the service may leave them out. Empty for what is no day, such as "0000-00-00". */
export function readDay(text: string | null | undefined): string {
  const [, year, month = '', day = ''] = /^(?!0000)(\d{4})-(\d{1,2})-(\d{1,2})/.exec(text ?? '') ?? []
  return year ? [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-') : ''
}

/** The day in UTC, for counting. */
export function toDate(day: string): Date {
  return new Date(`${day}T00:00:00Z`)
}

export function addDays(day: string, count: number): string {
  const date = toDate(day)
  date.setUTCDate(date.getUTCDate() + count)
  return date.toISOString().slice(0, 10)
}

export function monthOf(day: string): string {
  return `${Number(day.slice(5, 7))}-${day.slice(0, 4)}`
}

export function firstDayOf(month: string): string {
  const [number = '', year = ''] = month.split('-')
  return `${year}-${number.padStart(2, '0')}-01`
}

export function addMonths(month: string, count: number): string {
  const date = toDate(firstDayOf(month))
  date.setUTCMonth(date.getUTCMonth() + count)
  return monthOf(date.toISOString())
}

/** How many months the second is after the first. */
export function monthsBetween(first: string, second: string): number {
  const [from, to] = [first, second].map((month) => toDate(firstDayOf(month)))
  if (!from || !to) return NaN
  return (to.getUTCFullYear() - from.getUTCFullYear()) * 12 + to.getUTCMonth() - from.getUTCMonth()
}
