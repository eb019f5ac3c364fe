import type { FoodDiaryDay, TrainingCycle } from '../../training/types.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of training and the food diary: variables, with their values before the start. */
export const trainingState = {
  fitnessTracker_is_in_app: false,
  foodDiary_is_in_app: false,
  overlay_FitnessTracker: undefined as OpenPanel,
  overlay_FoodDiary: undefined as OpenPanel,
  /** The week and the day on show, or what the service has said when it refused them. */
  json_FitnessTrackerData: undefined as TrainingCycle | { error: unknown } | null | undefined,
  json_MRWFoodDiaryData: undefined as FoodDiaryDay | { error: unknown } | null | undefined,
}

/** What `training/` does for code that can't import it. */
export interface TrainingCalls {
  onStartFitnessTracker(): void
  onAddFoodDiaryItem(): void
  /** Load the data of both tabs; `afterLogin` is 1 when the user has just logged in to them. */
  getTrainingJSON(afterLogin?: number): void
  getMRWFoodDiaryData(afterLogin?: number): void
}
