import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { protectedStore } from '../core/protectedStore.ts'
import type { Tab } from '../core/types.ts'
import { allPanels, Panel } from '../screen/index.ts'
import { closePage, openPages } from '../shell/page.ts'
import { changeButton } from './changeExercise.ts'
import { entryRows } from './diaryData.ts'
import { exercisePage } from './exercisePage.ts'
import { feature } from './feature.ts'
import { results, takeTotals } from './results.ts'
import { exerciseRows, trainingData } from './trainingData.ts'
import { trainingRequests } from './trainingRequests.ts'
import { trainingTab } from './trainingTab.ts'
import type { TrainingCycle, TrainingExercise } from './types.ts'

/** What the service was sent, oldest first. */
const bodies: string[] = []
let answer: () => Promise<unknown>

const offline = () => Promise.reject(new Error('offline'))
const logIn = (user: string) => {
  local.setItem('login_user', user)
  void protectedStore.setItem('login_password', 'secret')
}
const replacement = (exerciseID_replace: string) => ({
  replace: { cycleNo: 3, sessionNo: 1, exerciseID_find: '11', exerciseID_replace },
})
const waiting = () =>
  JSON.parse(local.getItem('FitnessTracker_requestData') ?? '{}') as Record<string, unknown[]>

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  bodies.length = 0
  answer = () => Promise.resolve({ cycleNo: 3, sessions: [] })
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: URLSearchParams }) => {
    bodies.push(decodeURIComponent(String(body)))
    return new Response(JSON.stringify(await answer()))
  })
  logIn('ann')
  return () => {
    trainingRequests.retry('stop')
    vi.useRealTimers()
  }
})

test('exercises are counted over the whole week, sessions of one title stand together', () => {
  const exercise = (title: string, more = {}) =>
    ({ exerciseID: title, title, sets: [], ...more }) as unknown as TrainingExercise
  const cycle = {
    cycleNo: 3,
    sessions: [
      {
        title: 'Legs',
        sessionNo: 1,
        exercises: [
          exercise('a', { complete: '0', sets: [{ reps: '0', weight: '0.00' }] }),
          exercise('b', { complete: 1, calories: 120 }),
        ],
      },
      {
        title: 'Arms',
        sessionNo: 2,
        exercises: [
          exercise('c', {
            calories: 90,
            sets: [
              { reps: 8, weight: 10 },
              { reps: 8, weight: 0 },
            ],
          }),
        ],
      },
      {
        title: 'Legs',
        sessionNo: 3,
        exercises: [
          exercise('d', {
            calories: 90,
            sets: [
              { reps: '8', weight: '10' },
              // Left out, but an empty field would have skipped the whole exercise.
              { reps: '0', weight: '0' },
            ],
          }),
        ],
      },
      { title: 'Rest', sessionNo: 4, exercises: null },
    ],
  } as unknown as TrainingCycle
  trainingData.refineTrainingData(cycle)
  // A saved copy has been refined already.
  trainingData.refineTrainingData(JSON.parse(JSON.stringify(cycle)) as TrainingCycle)
  expect(exerciseRows.all().map((row) => [row.title, row.id, Boolean(row.complete), row.calories])).toEqual([
    ['a', 0, false, undefined],
    ['b', 1, true, '120 kCal'],
    ['d', 3, true, '90 kCal'],
    ['c', 2, false, 90],
  ])
})

test('what the service did not get goes along with the next request, and is kept until it is taken', async () => {
  answer = offline
  const callback = vi.fn()
  await trainingRequests.ask(replacement('21'), callback)
  expect(callback).toHaveBeenCalledWith(0, false)
  await vi.advanceTimersByTimeAsync(5000)
  await vi.advanceTimersByTimeAsync(5000)
  expect(bodies).toHaveLength(3)

  answer = () => Promise.resolve({ error: 'busy' })
  await trainingRequests.ask(replacement('22'), callback)
  expect(callback).toHaveBeenLastCalledWith(-1, { error: 'busy' })
  expect(waiting().replace).toHaveLength(2)

  answer = () => Promise.resolve({ cycleNo: 4 })
  await trainingRequests.ask({ cycleNo: 4 }, callback)
  expect(callback).toHaveBeenLastCalledWith(1, { cycleNo: 4 })
  expect(bodies.at(-1)).toMatch(
    /^replace\[0\]\[cycleNo\]=3&.*replace\[1\]\[exerciseID_replace\]=22&a=gd&u=ann&p=secret&cycleNo=4$/,
  )
  expect(waiting()).toEqual({})
  const count = bodies.length
  await vi.advanceTimersByTimeAsync(20_000)
  expect(bodies).toHaveLength(count)
})

test('a change that the service refuses for good holds up neither the plan nor other changes', async () => {
  answer = offline
  for (const id of ['21', 'gone', '22']) await trainingRequests.ask(replacement(id))
  answer = () => Promise.resolve(bodies.at(-1)?.includes('gone') ? { error: 'unknown' } : { cycleNo: 4 })
  const callback = vi.fn()
  await trainingRequests.ask({ cycleNo: 4 }, callback)
  expect(callback).toHaveBeenCalledWith(1, { cycleNo: 4 })
  expect(waiting()).toEqual({ replace: [replacement('gone').replace] })
})

test('a refused login is not sent again by itself; without an answer the pauses grow', async () => {
  answer = offline
  await trainingRequests.ask(replacement('21'))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(bodies).toHaveLength(13)
  await vi.advanceTimersByTimeAsync(600_000)
  expect(bodies.length).toBeLessThan(22)
  answer = () => Promise.resolve({ error: 'login' })
  await vi.advanceTimersByTimeAsync(300_000)
  const count = bodies.length
  await vi.advanceTimersByTimeAsync(600_000)
  expect(bodies).toHaveLength(count)
  expect(waiting().replace).toHaveLength(1)
})

test('a user gets neither the plan nor the unsent changes of another, who finds them again', async () => {
  await trainingData.getTrainingJSON()
  answer = offline
  await trainingRequests.ask(replacement('21'))

  // Nobody is logged in: nobody may send it.
  local.forget('login_user')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(bodies).toHaveLength(2)
  // Nor does anybody see it.
  await trainingData.getTrainingJSON()
  expect(trainingData.current).toHaveProperty('error')

  logIn('bill')
  await trainingData.getTrainingJSON()
  expect(trainingData.current).toHaveProperty('error')
  expect(bodies.at(-1)).toBe('u=bill&p=secret&a=gd&date=')

  logIn('ann')
  answer = () => Promise.resolve({ cycleNo: 3 })
  await trainingData.getTrainingJSON()
  expect(bodies.at(-1)).toContain('exerciseID_replace]=21&a=gd&u=ann')
  expect(waiting()).toEqual({})
})

test('what the tabs show goes with its user, also when the next one is already there', async () => {
  answer = () => Promise.resolve({ date: '2024-3-7', entries: [{ name: 'tea' }], sessions })
  const sessions = [{ title: 'Legs', sessionNo: 1, exercises: [{ title: 'Squat' }] }]
  const shown = () => [exerciseRows.getCount(), entryRows.getCount()]
  await feature.prefetch?.([{ name: 'mrw_training' }, { name: 'mrw_fooddiary' }] as Tab[])
  // Somebody has logged in or out elsewhere in the app.
  feature.onUserChange?.({ hasLeft: true })
  expect(shown()).toEqual([1, 1])
  logIn('bill')
  feature.onUserChange?.({ hasLeft: true })
  expect(shown()).toEqual([0, 0])
})

test('what an exercise can be changed to closes when its user leaves in another window', async () => {
  answer = () => Promise.resolve([{ name: 'Step-up', exerciseID: '12' }])
  const [exercise, cycle] = [{ exerciseID: '11' } as TrainingExercise, {} as TrainingCycle]
  new Panel({ items: [changeButton(cycle, exercise)] }).el.querySelector('button')?.click()
  const offered = () => allPanels().filter(({ el, shown }) => shown && el.textContent.includes('Step-up'))
  await vi.waitFor(() => expect(offered()).toHaveLength(1))
  person.changed({ hasLeft: true })
  expect(offered()).toEqual([])
})

test('an answer that comes after a change of login is for nobody, but its changes are done', async () => {
  let reply = (_: unknown) => {}
  answer = () => new Promise((resolve) => (reply = resolve))
  const callback = vi.fn()
  const asking = trainingRequests.ask(replacement('21'), callback)
  await vi.advanceTimersByTimeAsync(0)
  logIn('bill')
  reply({ cycleNo: 3 })
  await asking
  expect(callback).toHaveBeenCalledWith(0, false)
  logIn('ann')
  answer = offline
  await trainingData.getTrainingJSON()
  expect(bodies.at(-1)).toBe('u=ann&p=secret&a=gd&date=')
})

test('who comes back on another day gets the plan as it is by then, but not in the middle of an exercise', async () => {
  trainingTab.createFitnessTracker('', 'Training', 0)
  const comeBack = async (cycleNo: number, days = 1, event = 'visibilitychange') => {
    const exercises = [{ exerciseID: '11', title: 'Rowing machine', sets: [] }]
    answer = () => Promise.resolve({ cycleNo, sessions: [{ title: 'Legs', sessionNo: 1, exercises }] })
    vi.setSystemTime(Date.now() + days * 86_400_000)
    window.dispatchEvent(new Event(event))
    await vi.advanceTimersByTimeAsync(0)
    return trainingData.current
  }
  // A start without an answer has only what was stored.
  answer = offline
  await trainingData.getTrainingJSON()
  trainingData.refineTrainingData({ cycleNo: 3, sessions: [], exercises: [] })
  expect(await comeBack(4, 0, 'online')).toMatchObject({ cycleNo: 4 })
  expect(await comeBack(5, 0)).toMatchObject({ cycleNo: 4 })
  // The line may be back later than the user.
  expect(await comeBack(5, 1, 'online')).toMatchObject({ cycleNo: 5 })
  exercisePage.createFitnessExercisePanel(0)
  const buttons = [...openPages()[0]!.el.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent.trim() === 'Next')?.click()
  await vi.advanceTimersByTimeAsync(1000)
  const count = bodies.length
  expect(await comeBack(6)).toMatchObject({ cycleNo: 5 })
  expect(bodies).toHaveLength(count)
  const [summary, ...others] = openPages()
  expect([summary?.config.title, others]).toEqual(['Congratulations!', []])
  closePage(summary!)
  await vi.waitFor(() => expect(trainingData.current).toMatchObject({ cycleNo: 6 }))
})

test('what has been typed for a set stays when the plan comes anew', async () => {
  const exercises = () => [{ exerciseID: '11', title: 'Squat', sets: [{ reps: '', weight: '' }] }]
  answer = () =>
    Promise.resolve({ cycleNo: 3, sessions: [{ title: 'Legs', sessionNo: 1, exercises: exercises() }] })
  const field = async () => {
    await trainingTab.updateTrainingCycleSession(false)
    exercisePage.createFitnessExercisePanel(0)
    return openPages().at(-1)!.el.querySelector('input')!
  }
  const reps = await field()
  reps.value = '10'
  reps.dispatchEvent(new Event('input'))
  expect((await field()).value).toBe('10')
  // Once the exercise is recorded, it begins anew.
  const { el } = openPages().at(-1)!
  el.querySelectorAll('input')[1]!.value = '50'
  const buttons = [...el.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent.trim() === 'Next')?.click()
  await vi.advanceTimersByTimeAsync(1000)
  expect([(await field()).className, (await field()).value]).toEqual(['training_actual_reps0', ''])
})

test('calories follow time, effort and weight; the totals of a session count whole seconds', () => {
  const calories = (more: object, weight = 70) =>
    results.calculateExerciseCalories({ time: 10, ...more } as TrainingExercise, weight)
  expect([calories({ MET: 8 }), calories({}), calories({ MET: 8 }, NaN)]).toEqual([98, 0, 0])
  // 160 seconds are no exact fraction of minutes. Older versions have stored them without a namespace.
  localStorage.setItem('strJsonTrainingResult', JSON.stringify([{ time: 160 / 60, calories: 50 }]))
  results.saveExerciseDataToLocal(1.25, 48)
  expect(takeTotals()).toEqual({ time: '3m 55s', calories: 98 })
  expect(takeTotals()).toEqual({ time: '0m 0s', calories: 0 })
})
