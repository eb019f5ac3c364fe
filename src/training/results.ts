import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import type { TrainingExercise } from './types.ts'

/** What an exercise has brought. */
interface ExerciseResult {
  /** In minutes. */
  time: number
  calories: number
}

const resultsKey = 'strJsonTrainingResult'

/** What the exercises since the last summary have brought. */
export const results = {
  /** The energy that an exercise took, from its time in minutes and the user's weight in kilograms. */
  calculateExerciseCalories({ time, MET }: TrainingExercise, weight: number): number {
    return Math.trunc((Number(time) * Number(MET) * 3.5 * weight) / 200) || 0
  },

  saveExerciseDataToLocal(time: number, calories: number): void {
    local.keep(resultsKey, JSON.stringify([...gathered(), { time, calories }]))
  },
}

/** Adds up the results and forgets them: "3m 45s" and the calories. */
export function takeTotals(): { time: string; calories: number } {
  const all = gathered()
  local.forget(resultsKey)
  const minutes = all.reduce((sum, { time }) => sum + time, 0)
  // Minutes with a fraction are never quite exact.
  const seconds = Math.floor(Number((minutes * 60).toFixed(3)))
  return {
    time: `${Math.floor(seconds / 60)}m ${seconds % 60}s`,
    calories: all.reduce((sum, { calories }) => sum + calories, 0),
  }
}

function gathered(): ExerciseResult[] {
  const stored = readJson(local.getItem(resultsKey))
  return Array.isArray(stored) ? (stored as ExerciseResult[]) : []
}
