import { publish } from '../core/publish.ts'
import { fitnessDates } from './dates.ts'
import { diaryData } from './diaryData.ts'
import { diaryQueues } from './diaryQueues.ts'
import { diaryTab } from './diaryTab.ts'
import { exercisePage } from './exercisePage.ts'
import { foodForms } from './foodForms.ts'
import { results } from './results.ts'
import { trainingData } from './trainingData.ts'
import { trainingRequests } from './trainingRequests.ts'
import { trainingTab } from './trainingTab.ts'

/** What patches find of training and the food diary on the page. */
export function publishNames(): void {
  for (const record of [trainingTab, exercisePage, results]) publish(record)
  publish(trainingData, [], { json_FitnessTrackerData: 'current' })
  publish(diaryData, [], { json_MRWFoodDiaryData: 'current' })
  publish(trainingRequests, [], {
    FitnessTracker_doRequest: 'ask',
    FitnessTracker_autoRetryRequest: 'retry',
  })
  for (const record of [diaryQueues, diaryTab, foodForms, fitnessDates]) publish(record)
}
