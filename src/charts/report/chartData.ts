import { prices } from '../../core/prices.ts'
import { printable } from '../../core/tools/printable.ts'
import { toLocalDate } from '../../core/tools/string.ts'
import type { ChartPoint } from '../types.ts'

/** The begins of the words in a date. */
const dateWords =
  'jan feb mar apr may jun jul aug sep oct nov dec mon tue wed thu fri sat sun t z gmt utc'.split(' ')

/** A value as the charts show it: the whole number at its begin, also behind a "£". */
export function wholeNumber({ value }: ChartPoint): number {
  return Number.parseInt(printable.removeInvalidChar(String(value)))
}

/** The largest and the smallest value; undefined when there is no number at all. */
export function extremes(points: readonly ChartPoint[]): {
  high: number | undefined
  low: number | undefined
} {
  const values = points.map(wholeNumber).filter((value) => !Number.isNaN(value))
  const sorted = values.sort((a, b) => b - a)
  return { high: sorted[0], low: sorted.at(-1) }
}

/** What stands below the points of a chart. Numbers and dates stand for days: they become " 05". */
export function labelsOf(points: readonly ChartPoint[], start: Date): string[] {
  const labels = points.map(({ label }) => String(label ?? ''))
  const areYears = labels.every((label) => /^(?:19|20)\d\d$/.test(label))
  if (!areYears && labels.every((label) => !Number.isNaN(Number(label)))) {
    return labels.map((_, position) => {
      return dayLabel(new Date(start.getFullYear(), start.getMonth(), start.getDate() + position))
    })
  }
  const days = labels.map(readDay)
  return days.every((day) => day !== undefined) ? days.map(dayLabel) : labels
}

/** The day that a text names; undefined for anything else. */
function readDay(label: string): Date | undefined {
  const hasDay = /\b\d{1,2}\b/.test(label) && Number.isNaN(Number(label))
  const words = label.toLowerCase().match(/[a-z]+/g) ?? []
  // Browsers also take "Page 3" for a date.
  if (!hasDay || !words.every((word) => dateWords.includes(word.slice(0, 3)))) return undefined
  const date = toLocalDate(label)
  return Number.isNaN(date.getTime()) ? undefined : date
}

function dayLabel(date: Date): string {
  return ` ${prices.zeroPadding(date.getDate())}`
}
