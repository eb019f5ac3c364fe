import { local } from '../core/local.ts'
import type { Panel } from '../screen/index.ts'
import { messageBox } from '../screen/messageBox.ts'
import { openPage } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { changeButton } from './changeExercise.ts'
import { today } from './dates.ts'
import { guideStrip } from './guide.ts'
import { results } from './results.ts'
import { openSummary } from './sessionSummary.ts'
import { SetsTable } from './setsTable.ts'
import { Stopwatch } from './stopwatch.ts'
import { saveCycle, saveReply, shownCycle, trainingData } from './trainingData.ts'
import { trainingRequests } from './trainingRequests.ts'
import { followPlan } from './trainingTab.ts'
import type { TrainingCycle, TrainingExercise } from './types.ts'
import { currentUser } from './userData.ts'

/** When the exercise with sets that was opened last began, in ms. */
const startKey = 'training_start_miliseconds'
/** How long the next page takes to cover the one before. */
const coverTime = 500

/** The page of the exercise that was opened last. */
let openExercise: Panel | undefined

/** What the user does on the page of an exercise. */
interface Exertion {
  cycle: TrainingCycle
  exercise: TrainingExercise
  /** The exercise has either sets or a time. */
  sets: SetsTable | undefined
  stopwatch: Stopwatch | undefined
}

/** The pages on which the user works through a session. */
export const exercisePage = {
  /** Opens an exercise by its position in the week, in place of the one that is open. */
  createFitnessExercisePanel(exerciseIndex: number, noAnim = false): void {
    const cycle = shownCycle()
    const exercise = cycle?.exercises[exerciseIndex]
    if (!exercise) return
    const isDone = Boolean(exercise.complete)
    const owner = [currentUser(), cycle.cycleNo, exercise.id, exercise.exerciseID].join(' ')
    const sets = exercise.sets.length > 0 ? new SetsTable(exercise.sets, isDone, owner) : undefined
    const stopwatch = sets ? undefined : new Stopwatch(Number(exercise.time_target) || 0, timeOf(exercise))
    const exertion = { cycle, exercise, sets, stopwatch }
    const page = openPage({
      title: exercise.title,
      cls: 'page exercise_page',
      animation: noAnim ? false : undefined,
      buttons: isDone ? [] : [{ xtype: 'spacer' }, changeButton(cycle, exercise)],
      items: [
        ...guideStrip(exercise),
        ...(sets ? [sets] : []),
        ...(stopwatch ? [stopwatch] : []),
        ...(isDone ? [] : [button.createConfig({ text: 'Next', handler: () => next(exertion) })]),
      ],
    })
    replaceOpen(page)
    if (sets) local.keep(startKey, now())
  },
}

/** Whether the user is in the middle of a session: it goes on with the plan that it has begun with. */
export function isExercising(): boolean {
  return openExercise?.isVisible() ?? false
}

function next(exertion: Exertion): void {
  exertion.stopwatch?.stop()
  if (!exertion.sets || exertion.sets.takeComplete()) {
    finish(exertion, true)
    return
  }
  const skip = (answer: string) => {
    if (answer !== 'yes') return
    exertion.sets?.takeSkipped()
    finish(exertion, false)
  }
  messageBox.confirm('Warning!', 'Are you sure you want to skip this exercise?', skip, { width: 300 })
}

/** Records an exercise and goes on to the next one. The service learns of those that were not skipped. */
function finish({ cycle, exercise, stopwatch }: Exertion, isSent: boolean): void {
  const seconds = stopwatch?.seconds ?? (now() - Number(local.getItem(startKey) ?? now())) / 1000
  const minutes = seconds / 60
  Object.assign(exercise, { time: minutes, seconds, complete: true })
  const calories = results.calculateExerciseCalories(exercise, Number(cycle.weight))
  exercise.calories = `${calories} kCal`
  trainingData.updateTrainingExerciseList()
  saveCycle(cycle)
  results.saveExerciseDataToLocal(minutes, calories)
  if (isSent) {
    const { session_id: sessionNo, exerciseID, sets } = exercise
    const sync = {
      cycleNo: cycle.cycleNo,
      sessionNo,
      exerciseID,
      sets,
      date: today(),
      time: seconds,
      calories,
    }
    void trainingRequests.ask({ sync }, saveReply)
  }
  const following = exerciseAfter(exercise, cycle)
  if (following) exercisePage.createFitnessExercisePanel(following.id)
  else replaceOpen(openSummary(exercise, cycle))
}

/** The next one of the session that is still to do, else the last such one before it. */
function exerciseAfter({ id, session_id }: TrainingExercise, { exercises }: TrainingCycle) {
  const isLeft = (one: TrainingExercise | undefined) => one?.session_id === session_id && !one.complete
  return isLeft(exercises[id + 1]) ? exercises[id + 1] : exercises.findLast(isLeft)
}

/** The new page slides over the old one, which goes when nobody sees it any more. */
function replaceOpen(page: Panel): void {
  const old = openExercise
  openExercise = page
  page.on('hide', followPlan)
  if (old) setTimeout(() => old.destroy(), coverTime)
}

/** Seconds that the exercise took; undefined while it is to do. */
function timeOf({ complete, seconds, time }: TrainingExercise): number | undefined {
  return complete ? (seconds ?? (Number(time) || 0)) : undefined
}

/** The time in ms, without parts of a second. */
function now(): number {
  return Math.floor(Date.now() / 1000) * 1000
}
