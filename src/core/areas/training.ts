import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of training and the food diary: variables, with their values before the start. */
export const trainingState = {
  fitnessTracker_is_in_app: false,
  foodDiary_is_in_app: false,
  overlay_FitnessTracker: undefined as OpenPanel,
  overlay_FoodDiary: undefined as OpenPanel,
}

/** What `training/` does for code that can't import it. */
export interface TrainingCalls {
  /** Load the data of both tabs; `afterLogin` is 1 when the user has just logged in to them. */
  getTrainingJSON(afterLogin?: number): void
  getMRWFoodDiaryData(afterLogin?: number): void
}
