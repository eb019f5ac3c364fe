import { localTime } from '../../ui/localTime.ts'

/** Of each day from Monday on the times of opening and closing in turn: ["12:00", "14:00", "18:00", "02:00"]. */
export type WeeklyTimes = readonly (readonly (string | null)[] | null | undefined)[]

interface Holiday {
  enabled?: unknown
  from?: string | null
  to?: string | null
  description?: string | null
}

/** Why no order can be served at some time. */
export interface Closure {
  /** Null when it is only outside the weekly times. */
  closure: Holiday | null
  reason: string
}

interface ClosureOptions {
  date?: Date
  /** Whose rules apply, such as "takeaway". */
  module?: string
}

const minutesOfDay = 24 * 60

/** When the business is open, by its weekly times and its holidays. Nothing known means always open. */
export class OpeningTimes {
  /** By module: how many minutes later than the business itself it closes. */
  readonly modules: Record<string, { openingEndTime: number }> = { takeaway: { openingEndTime: 0 } }
  private weekly: WeeklyTimes | false = false
  private holidays: readonly Holiday[] = []

  setOpeningTimes(times: unknown): void {
    // A service may write a week or a day with a gap as a record.
    this.weekly = typeof times === 'object' && times !== null ? (times as WeeklyTimes) : false
  }

  setOpeningTimesHoliday(holidays: unknown): void {
    this.holidays = Array.isArray(holidays) ? (holidays as Holiday[]).filter(Boolean) : []
  }

  getOpeningTimes(): WeeklyTimes | false {
    return this.weekly
  }

  closureForDate({ date = new Date(), module = '' }: ClosureOptions = {}): Closure | false {
    const shift = this.modules[module]?.openingEndTime ?? 0
    const isOpen = !this.weekly || isWithin(this.weekly, localTime.applyTimezone({ date }), shift)
    return !isOpen && { closure: null, reason: 'Outside of opening times.' }
  }

  holidayClosureForDate({ date = new Date() }: ClosureOptions = {}): Closure | false {
    const closure = this.holidays.find((holiday) => covers(holiday, date))
    if (!closure) return false
    const { description, to } = closure
    const end = to ? readDate(to).toLocaleString() : 'further notice.'
    return { closure, reason: `${description || 'Temporary Closure'} until ${end}` }
  }
}

export const openingTimes = new OpeningTimes()

/** Whether a moment, as the wall clock of its date has it, lies within the weekly times. Both ends count as open. */
export function isWithin(weekly: WeeklyTimes, date: Date, closingShift = 0): boolean {
  const day = (date.getDay() + 6) % 7
  const time = date.getHours() * 60 + date.getMinutes()
  const isOpenFrom = (on: number, at: number) =>
    spansOf(Object.values(weekly[on] ?? []), closingShift).some(({ start, end }) => start <= at && at <= end)
  // What began yesterday may go on past midnight.
  return isOpenFrom(day, time) || isOpenFrom((day + 6) % 7, time + minutesOfDay)
}

/** In minutes from the start of the day; one that runs past midnight ends the day after. */
function spansOf(times: readonly (string | null)[], closingShift: number) {
  const starts = times.filter((_, at) => at % 2 === 0 && at + 1 < times.length)
  return starts.map((opening, pair) => {
    const start = minutesOf(opening)
    const end = minutesOf(times[pair * 2 + 1]) + closingShift
    return { start, end: start > end ? end + minutesOfDay : end }
  })
}

function minutesOf(time: string | null | undefined): number {
  const [hours = NaN, minutes = NaN] = (time ?? '').split(':').map(Number)
  return hours * 60 + minutes
}

function covers({ enabled, from, to }: Holiday, date: Date): boolean {
  return enabled === true && (!from || readDate(from) < date) && (!to || readDate(to) > date)
}

/** A text without a zone is a time on the clocks of the business, as the weekly times are. */
function readDate(text: string): Date {
  return localTime.applyTimezone({ date: text })
}
