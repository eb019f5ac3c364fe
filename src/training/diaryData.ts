import { isRecord, recordsIn } from '../core/isRecord.ts'
import { savedCopies } from '../core/savedCopies.ts'
import { Store } from '../screen/index.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { fitnessDates, today, todayInUtc } from './dates.ts'
import { diaryQueues } from './diaryQueues.ts'
import { askFitness, credentials, isRefusal, noData } from './service.ts'
import type { FoodDiaryDay, FoodDiaryEntry, FoodDiaryItem } from './types.ts'
import { currentUser, savedAnswer } from './userData.ts'

/** The entries of the day on show, as the tabs list them. */
export const entryRows = new Store<FoodDiaryEntry>()

/** The day of the food diary that the app shows. */
export const diaryData = {
  /** The day, or what the service has said when it refused it. */
  current: undefined as FoodDiaryDay | { error: unknown } | undefined,

  /** Loads today; `afterLogin` is 1 when the user has just logged in to the tab. */
  getMRWFoodDiaryData(afterLogin?: number): Promise<void> {
    const loading = load()
    return afterLogin ? whileMasked(loading) : loading
  },

  /** Makes a reply or a saved copy the day on show. It may have been refined before. */
  refineMRWFoodDiaryData(day: FoodDiaryDay): void {
    diaryData.current = day
    day.date = day.date ? fitnessDates.foodDiaryDate(day.date) : today()
    day.entries = recordsIn(day.entries)
    day.entries.forEach((entry, position) => {
      entry.cls = rowClass(position + 1)
      const calories = caloriesOf(entry)
      entry.cal = `${calories > 0 ? '+' : ''}${calories} kCal`
    })
    entryRows.load(day.entries)
  },
}

/** There is no day to show: its user has left, it could not be had or, without an answer, it is still being asked for. */
export function showNoDay(answer?: { error: unknown }): void {
  diaryData.current = answer
  entryRows.load([])
}

/** The day on show; an empty one when there was none to be had. */
export function shownDay(): FoodDiaryDay {
  const data = diaryData.current
  return isDay(data) ? data : { date: todayInUtc(), entries: [] }
}

export function isDay(reply: unknown): reply is FoodDiaryDay {
  return isRecord(reply) && !isRefusal(reply)
}

/** Makes this the day on show, also for a start without a connection. */
export function showDay(day: FoodDiaryDay): void {
  savedCopies.saveAppConfInfo('MRWFoodDiary', JSON.stringify(day))
  diaryData.refineMRWFoodDiaryData(day)
}

/** The service has taken the entry: it can be changed. */
export function isKnown({ id }: FoodDiaryEntry): boolean {
  return Boolean(id) && id !== '0'
}

/** The calories of an entry as a number. */
export function caloriesOf({ cal }: Pick<FoodDiaryEntry, 'cal'>): number {
  return Number.parseInt(String(cal)) || 0
}

/** The same for entries that say the same, on their way to the service or back. */
export function likeness(food: FoodDiaryItem | FoodDiaryEntry): string {
  const { name, prot, carb, fats } = food
  const calories = caloriesOf({ cal: 'cal' in food ? food.cal : food.calo })
  return JSON.stringify([
    String(name).trim(),
    calories,
    ...[prot, carb, fats].map((value) => Number(value) || 0),
  ])
}

export interface DiaryChanges {
  add?: FoodDiaryItem[]
  remove?: (string | number)[]
  syncData?: string
}

export function idsOf({ entries }: FoodDiaryDay): FoodDiaryEntry['id'][] {
  return recordsIn<FoodDiaryEntry>(entries).map(({ id }) => id)
}

/** Asks for a day of the diary as it is after these changes. Undefined without an answer. */
export function askDiary(date: string, changes: DiaryChanges = {}): Promise<object | undefined> {
  return askFitness('fitnessDiet', { ...credentials(), a: 'gd', date, ...changes })
}

async function load(): Promise<void> {
  const user = currentUser()
  if (!isDay(diaryData.current)) showNoDay()
  const reply = await askDiary(today())
  // The reply is somebody else's when another user has logged in meanwhile.
  if (user !== currentUser()) return
  const day: unknown = isRecord(reply) ? reply : savedAnswer('MRWFoodDiary', user)
  if (isDay(day)) showDay(day)
  else showNoDay(isRefusal(day) ? day : noData)
  void diaryQueues.sendFoodDiaryDataUpdatedWithInterval()
}
