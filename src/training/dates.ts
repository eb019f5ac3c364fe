import { englishMonths } from '../core/tools/englishMonths.ts'

/** Days as the fitness service writes them: 7 March 2024 is "2024-3-7". */
export const fitnessDates = {
  /** A day of the phone's calendar, moved by a number of days; with `format` as people read it, "7 Mar 2024". */
  foodDiaryDate(date: string, add = 0, format = false): string {
    const [year = 0, month = 1, day = 1] = date.split('-').map(Number)
    const moved = new Date(year, month - 1, day + add)
    if (!format) return textOf(moved)
    return `${moved.getDate()} ${englishMonths[moved.getMonth()]} ${moved.getFullYear()}`
  },
}

/** Today on the phone. */
export function today(): string {
  return textOf(new Date())
}

/** The day that a diary without any data begins with. */
export function todayInUtc(): string {
  return fitnessDates.foodDiaryDate(new Date().toISOString().slice(0, 10))
}

function textOf(date: Date): string {
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`
}
