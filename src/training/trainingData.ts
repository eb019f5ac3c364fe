import { within } from '../core/countdown.ts'
import { inGroups } from '../core/inGroups.ts'
import { isRecord, recordsIn } from '../core/isRecord.ts'
import { savedCopies } from '../core/savedCopies.ts'
import { Store } from '../screen/index.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { today } from './dates.ts'
import { askFitness, credentials, isRefusal, noData, patience } from './service.ts'
import { isAnythingWaiting, isCycle, trainingRequests } from './trainingRequests.ts'
import type { ExerciseSet, TrainingCycle, TrainingExercise, TrainingSession } from './types.ts'
import { currentUser, savedAnswer } from './userData.ts'

const unit = ' kCal'

/** The exercises as the tabs list them: those of one session title stand together. */
export const exerciseRows = new Store<TrainingExercise>()

/** The day whose week is on show; empty after a start without an answer, which goes on with an older one. */
export const lastAnswer = { day: today() }

/** The week of training that the app shows. */
export const trainingData = {
  /** The week, or what the service has said when it refused it. */
  current: undefined as TrainingCycle | { error: unknown } | undefined,

  /** Loads the current week; `afterLogin` is 1 when the user has just logged in to the tab. */
  getTrainingJSON(afterLogin?: number): Promise<void> {
    const loading = load()
    return afterLogin ? whileMasked(loading) : loading
  },

  /** Makes a reply or a saved copy the week on show. It may have been refined before. */
  refineTrainingData(cycle: TrainingCycle): void {
    trainingData.current = cycle
    cycle.cycleID = cycle.cycleNo
    cycle.exercises = []
    for (const { title, sessionNo, exercises } of recordsIn<TrainingSession>(cycle.sessions)) {
      // A day of rest has none.
      recordsIn<TrainingExercise>(exercises).forEach((exercise, position) => {
        exercise.id = cycle.exercises.length
        exercise.session_title = title
        exercise.session_id = sessionNo
        exercise.cls = rowClass(position + 1)
        exercise.sets = withNumbers(recordsIn<ExerciseSet>(exercise.sets))
        if (exercise.complete === '0') exercise.complete = false
        if (!exercise.complete && exercise.sets.length > 0)
          exercise.complete = exercise.sets.every(isRecorded)
        if (exercise.complete) exercise.calories = withUnit(exercise.calories)
        cycle.exercises.push(exercise)
      })
    }
    trainingData.updateTrainingExerciseList()
  },

  /** Draws the lists anew. */
  updateTrainingExerciseList(): void {
    exerciseRows.load(inGroups(shownCycle()?.exercises ?? [], ({ session_title }) => session_title))
  },
}

/** There is no week to show: its user has left, it could not be had or, without an answer, it is still being asked for. */
export function showNoCycle(answer?: { error: unknown }): void {
  trainingData.current = answer
  trainingData.updateTrainingExerciseList()
}

/** The week on show; undefined when there is none, or the service has refused it. */
export function shownCycle(): TrainingCycle | undefined {
  const data = trainingData.current
  return isCycle(data) ? data : undefined
}

/** Keeps a week for a start without a connection. */
export function saveCycle(cycle: object): void {
  savedCopies.saveAppConfInfo('FitnessTracker', JSON.stringify(cycle))
}

/** Keeps the answer to something that the user has done, unless it lacks what was done since. */
export function saveReply(_result: number, reply: object | false): void {
  if (isCycle(reply) && !isAnythingWaiting()) saveCycle(reply)
}

async function load(): Promise<void> {
  const user = currentUser()
  if (!shownCycle()) showNoCycle()
  const reply = await askForCurrent()
  // The reply is somebody else's when another user has logged in meanwhile.
  if (user !== currentUser()) return
  if (isCycle(reply)) saveCycle(reply)
  lastAnswer.day = isCycle(reply) ? today() : ''
  const cycle: unknown = isRecord(reply) ? reply : savedAnswer('FitnessTracker', user)
  if (isCycle(cycle)) {
    trainingData.refineTrainingData(cycle)
    return
  }
  showNoCycle(isRefusal(cycle) ? cycle : noData)
}

/** With what still waits for the service, so that the answer knows of it. */
async function askForCurrent(): Promise<object | undefined> {
  if (!isAnythingWaiting()) return askFitness('fitnessTraining', { ...credentials(), a: 'gd', date: '' })
  const answer = new Promise<object | undefined>((resolve) => {
    void trainingRequests.ask({}, (result, reply) => {
      resolve(reply || undefined)
      // Also for a start that has not waited for it.
      saveReply(result, reply)
    })
  })
  return within(patience, answer, () => undefined)
}

/**
 * The zeros of an exercise that is still to do may be texts, such as "0.00". Beside sets that were done, they have been typed for
 * one that was left out.
 */
function withNumbers(sets: ExerciseSet[]): ExerciseSet[] {
  const isZero = (value: unknown) => value != null && value !== '' && Number(value) === 0
  const isToDo = sets.every(({ reps, weight }) => isZero(reps) && isZero(weight))
  return isToDo ? sets.map((set) => ({ ...set, reps: 0, weight: 0 })) : sets
}

function isRecorded({ reps, weight }: ExerciseSet): boolean {
  return Boolean(reps) && Boolean(weight)
}

function withUnit(calories: string | number | undefined): string {
  const text = String(calories ?? 0)
  return text.endsWith(unit) ? text : text + unit
}
