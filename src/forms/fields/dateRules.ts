import { isRecord } from '../../core/isRecord.ts'
import { toLocalDate } from '../../core/tools/string.ts'
import { helpers } from '../../services/helpers.ts'
import { readOptions } from '../fieldMap.ts'
import type { FieldDefinition } from '../types.ts'
import type { TypedValue } from '../valueTypes.ts'

/** What the builder lays down for one date of a group. */
interface DateRule {
  /** Its first date, built up in this order. A date that has been chosen counts instead. */
  defaultValue?: {
    /** A date, or "now". */
    date?: string
    /** The name of another date in the group. */
    relativeDatePicker?: string
    /** Moves the date, such as "+1 day". */
    modifier?: string
  }
  /** Checked after a date of the group has been chosen. */
  conditions?: DateCondition[]
  /** The first and the last year on offer, or "now". */
  yearFrom?: string | number
  yearTo?: string | number
}

export interface DateCondition {
  /** The other date; today when it is empty. */
  against?: TypedValue
  /** A key of `comparisons`. */
  condition?: string
  /** What the user is told when it isn't met. */
  action?: string
}

/** One date of a group as it stands. */
export interface GroupDate {
  name: string
  rule: DateRule
  chosen: Date | undefined
}

const comparisons = new Map<string | undefined, (date: Date, other: Date) => boolean>([
  ['before', (date, other) => date < other],
  ['=before', (date, other) => date <= other],
  ['after', (date, other) => date > other],
  ['=after', (date, other) => date >= other],
])

/** The rules for dates that depend on each other. */
export const dateRules = {
  of(definition: FieldDefinition): DateRule {
    const { dateOption } = readOptions(definition)
    return isRecord(dateOption) ? dateOption : {}
  },

  /** What a date of the group starts with. Dates that refer to each other in a circle give none. */
  defaultOf(group: readonly GroupDate[], name: string, asked: readonly string[] = []): Date | undefined {
    const { rule, chosen } = group.findLast((one) => one.name === name) ?? {}
    if (!rule?.defaultValue) return undefined
    const { date, relativeDatePicker: other, modifier } = rule.defaultValue
    const origin = asked[0] ?? name
    let result = date === undefined ? undefined : dateRules.read(date || 'now')
    if (other && other !== origin) {
      result = asked.includes(other) ? undefined : dateRules.defaultOf(group, other, [...asked, name])
    }
    if (modifier) result = moved(result ?? new Date(), modifier)
    return chosen ?? result
  },

  /** An unknown comparison is always met. */
  isMet(date: Date, condition: string | undefined, other: Date): boolean {
    return comparisons.get(condition)?.(date, other) ?? true
  },

  /** The days between which a date may be chosen, as date fields take them. In time "now" passes any last year. */
  limits({ yearFrom, yearTo }: DateRule): { min: string | undefined; max: string | undefined } {
    const years = [yearOf(yearFrom), yearOf(yearTo)]
    const [first, last] = years.every(Boolean) ? years.sort() : years
    return { min: first && `${first}-01-01`, max: last && `${last}-12-31` }
  },

  /** A date written in any way, or "now"; a day alone is one of this phone's calendar. */
  read(value: unknown): Date | undefined {
    if (value === 'now') return new Date()
    if (typeof value !== 'string') return undefined
    const date = toLocalDate(value)
    return Number.isNaN(date.getTime()) ? undefined : date
  },
}

function moved(date: Date, modifier: string): Date {
  return new Date(helpers.modifyTime(modifier, date.getTime()) || date)
}

function yearOf(year: string | number | undefined): string | undefined {
  if (year === undefined) return undefined
  return String(year === 'now' || year === '' ? new Date().getFullYear() : year)
}
