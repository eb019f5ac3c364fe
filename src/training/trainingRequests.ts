import { exclusively } from '../core/exclusively.ts'
import { without } from '../core/without.ts'
import { isRecord } from '../core/isRecord.ts'
import { askFitness, credentials, isRefusal, Retries } from './service.ts'
import type { ExerciseSet, TrainingCycle } from './types.ts'
import { currentUser, maySendWaiting, readWaiting, warnIfOnlyInMemory, writeWaiting } from './userData.ts'

type Id = string | number | undefined

interface TrainingUpdates {
  /** Swaps one exercise of a session for another. */
  replace?: { cycleNo: Id; sessionNo: Id; exerciseID_find: string; exerciseID_replace: string }
  /** An exercise was done. */
  sync?: {
    cycleNo: Id
    sessionNo: Id
    exerciseID: string
    sets: ExerciseSet[]
    date: string
    /** In seconds. */
    time: number
    calories: number
  }
  /** A session was done. The difficulty is 0 for easy, 1 for average, 2 for hard. */
  complete?: { cycleNo: Id; sessionNo: Id; difficulty: number }
}

interface TrainingRequest extends TrainingUpdates {
  /** The week to answer with; the current one without it. */
  cycleNo?: Id | false
}

/** 1: done; -1: refused; 0: no answer. */
type Callback = (result: 1 | -1 | 0, reply: object | false) => void

const listNames = ['replace', 'sync', 'complete'] as const
type Waiting = Partial<Record<(typeof listNames)[number], unknown[]>>

const waitingKey = 'FitnessTracker_requestData'

const retries = new Retries(() => trainingRequests.retry('retry'))

/** Requests that change the training plan. What the service has not taken waits on the device and goes along with the next. */
export const trainingRequests = {
  async ask(requestData: TrainingRequest = {}, callback?: Callback): Promise<void> {
    const user = currentUser()
    // Stored first: the app may be closed before there is an answer.
    keep(requestData, user)
    // One after the other: two at once would send the same things twice.
    const reply = await exclusively('fitnessTraining', () => send(requestData, user))
    if (reply === undefined) {
      warnIfOnlyInMemory()
      callback?.(0, false)
      trainingRequests.retry('start')
    } else callback?.(isRefusal(reply) ? -1 : 1, reply)
  },

  /** Sends what waits until the service answers. What it refuses goes out with the next request. */
  retry(action: 'start' | 'retry' | 'stop'): void {
    if (action === 'stop') retries.end()
    else if (!isAnythingWaiting()) retries.cancel()
    else if (action === 'start') retries.plan()
    else void trainingRequests.ask()
  },
}

/** Whether the user who is logged in has done something that the service doesn't know. */
export function isAnythingWaiting(): boolean {
  const user = currentUser()
  return maySendWaiting(user) && Object.keys(waitingOf(user)).length > 0
}

/** The reply to a request that has ended well. */
export function isCycle(reply: unknown): reply is TrainingCycle {
  return isRecord(reply) && !isRefusal(reply)
}

async function send(requestData: TrainingRequest, user: string | null): Promise<object | undefined> {
  // Somebody else may have logged in while it waited for its turn.
  if (user !== currentUser()) return undefined
  const carried = maySendWaiting(user) ? waitingOf(user) : {}
  const ask = (changes: Waiting) => askForCycle(requestData, changes)
  let reply = await ask(carried)
  if (isCycle(reply)) forget(carried, user)
  else if (reply && Object.keys(carried).length > 0) reply = await sendSingly(carried, user, ask)
  if (reply) trainingRequests.retry('stop')
  // What one user has is not for the next.
  return user === currentUser() ? reply : undefined
}

function askForCycle({ cycleNo, ...added }: TrainingRequest, changes: Waiting): Promise<object | undefined> {
  // The service gets lists of older changes before the login, and those that this request has begun behind it.
  const isOlder = (name: string, items: unknown[]) => !(name in added) || items.length > 1
  const older = Object.entries(changes).filter(([name, items]) => isOlder(name, items))
  return askFitness('fitnessTraining', {
    ...Object.fromEntries(older),
    a: 'gd',
    ...credentials(),
    cycleNo: cycleNo === false ? undefined : cycleNo,
    ...changes,
  })
}

/** One refused change must not hold the others back. Gives the last good answer; a refusal when it is the login's fault. */
async function sendSingly(
  changes: Waiting,
  user: string | null,
  ask: (changes: Waiting) => Promise<object | undefined>,
): Promise<object | undefined> {
  let last = await ask({})
  for (const name of listNames) {
    for (const item of changes[name] ?? []) {
      if (!isCycle(last) || user !== currentUser()) return last
      const reply = await ask({ [name]: [item] })
      if (!reply) return undefined
      if (!isCycle(reply)) continue
      forget({ [name]: [item] }, user)
      last = reply
    }
  }
  return last
}

function keep(requestData: TrainingRequest, user: string | null): void {
  const waiting = waitingOf(user)
  const names = listNames.filter((name) => requestData[name])
  if (names.length === 0) return
  for (const name of names) waiting[name] = [...(waiting[name] ?? []), requestData[name]]
  writeWaiting(waitingKey, user, waiting)
}

function forget(taken: Waiting, user: string | null): void {
  if (Object.keys(taken).length === 0) return
  const left = Object.entries(waitingOf(user))
    .map(([name, items]) => [name, without(items, taken[name as keyof Waiting] ?? [])] as const)
    .filter(([, items]) => items.length > 0)
  writeWaiting(waitingKey, user, Object.fromEntries(left))
}

/** Only lists that hold something. A text that can't be read counts as none. */
function waitingOf(user: string | null): Waiting {
  const stored = readWaiting(waitingKey, user)
  if (!isRecord(stored)) return {}
  return Object.fromEntries(
    listNames.flatMap((name) => {
      const items = stored[name]
      return Array.isArray(items) && items.length > 0 ? [[name, items]] : []
    }),
  )
}
