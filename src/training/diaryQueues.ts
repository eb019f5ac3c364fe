import { exclusively } from '../core/exclusively.ts'
import { without } from '../core/without.ts'
import { askDiary, countLike, isDay, likeness, showDay, shownDay } from './diaryData.ts'
import { Retries } from './service.ts'
import type { FoodDiaryItem } from './types.ts'
import { currentUser, maySendWaiting, readWaiting, warnIfOnlyInMemory, writeWaiting } from './userData.ts'

const keys = {
  add: 'MRWFoodDiaryItemsAdded',
  edit: 'MRWFoodDiaryItemsEdited',
  delete: 'MRWFoodDiaryItemsDeleted',
} as const

const modes = ['add', 'edit', 'delete'] as const

interface Queues {
  add: FoodDiaryItem[]
  edit: FoodDiaryItem[]
  delete: (string | number)[]
}

const retries = new Retries(() => void diaryQueues.sendFoodDiaryDataUpdatedWithInterval())
let isSending = false

/** Changes of the diary that the service could not be told. */
export const diaryQueues = {
  /** Keeps changes for later; those that are deleted are named by their ids. */
  saveFoodDiaryUpdateToLocal<Mode extends keyof Queues>(foods: Queues[Mode], mode: Mode): void {
    if (!Object.hasOwn(keys, mode)) return
    const user = currentUser()
    writeWaiting(keys[mode], user, [...queueOf(mode, user), ...foods])
    warnIfOnlyInMemory()
    if (!isSending) retries.plan()
  },

  /** Sends what waits. Without an answer it tries again. */
  async sendFoodDiaryDataUpdatedWithInterval(): Promise<void> {
    if (isSending) return
    retries.cancel()
    isSending = true
    const isOpen = await exclusively('fitnessDiet', sendAll)
    isSending = false
    if (isOpen) retries.plan()
  },
}

/** The user has changed or deleted an entry once more: earlier changes of it must not come after that. */
export function forgetEdits(id: string | number): void {
  const user = currentUser()
  const edits = queueOf('edit', user)
  const left = edits.filter((item) => item.id !== id)
  if (left.length < edits.length) writeWaiting(keys.edit, user, left)
}

/** Whether an entry like this one waits for the service. */
export function isLikeWaiting(item: FoodDiaryItem): boolean {
  const isSame = (one: FoodDiaryItem) => one.date === item.date && likeness(one) === likeness(item)
  return queueOf('add', currentUser()).some(isSame)
}

/** Whether there is something left to send soon. */
async function sendAll(): Promise<boolean> {
  const user = currentUser()
  if (isEmpty(queuesOf(user)) || !maySendWaiting(user)) return false
  if (!(await forgetTaken(user)) || user !== currentUser()) return true
  const waiting = queuesOf(user)
  const { date } = shownDay()
  let reply = await send(waiting, date, user)
  const isRefused = reply !== undefined && !isDay(reply)
  const isOne = modes.reduce((sum, mode) => sum + waiting[mode].length, 0) === 1
  if (isRefused && !isOne) reply = await sendSingly(waiting, date, user)
  if (!reply) return true
  retries.end()
  if (user !== currentUser()) return true
  const left = queuesOf(user)
  if (isEmpty(left) && isDay(reply) && shownDay().date === date) showDay(reply)
  // Refused changes stay, and go out with the next one.
  return modes.some((mode) => without<unknown>(left[mode], isRefused ? waiting[mode] : []).length > 0)
}

/**
 * Forgets the new entries that the service has taken although its answer was lost, and notes of the others how many like them
 * there are before they go out. False when it can't be asked.
 */
async function forgetTaken(user: string | null): Promise<boolean> {
  const waiting = queueOf('add', user)
  for (const date of new Set(waiting.map((item) => item.date))) {
    const day = await askDiary(date)
    if (!day) return false
    if (!isDay(day)) continue
    const counted = new Map<string, number>()
    const asked = waiting.filter((item) => item.date === date)
    const left = asked.flatMap((item) => {
      const known = countLike(item, day.entries ?? [])
      if (item.before === undefined) return { ...item, before: known }
      const position = Math.max(item.before, counted.get(likeness(item)) ?? 0)
      if (known <= position) return item
      counted.set(likeness(item), position + 1)
      return []
    })
    writeWaiting(keys.add, user, [...left, ...without(queueOf('add', user), asked)])
  }
  return true
}

/** Sends these changes, and forgets what the service has taken. */
async function send(changes: Queues, date: string, user: string | null): Promise<object | undefined> {
  const added = changes.add.map((item) => ({ ...item, before: undefined }))
  const reply = await askDiary(date, { add: [...added, ...changes.edit], remove: changes.delete })
  if (!isDay(reply)) return reply
  for (const mode of modes) {
    if (changes[mode].length > 0)
      writeWaiting(keys[mode], user, without<unknown>(queueOf(mode, user), changes[mode]))
  }
  return reply
}

/** One refused change must not hold the others back. Gives the last good answer; a refusal when it is the login's fault. */
async function sendSingly(waiting: Queues, date: string, user: string | null): Promise<object | undefined> {
  let last = await askDiary(date)
  for (const mode of modes) {
    for (const item of waiting[mode]) {
      if (!isDay(last) || user !== currentUser()) return last
      const reply = await send({ add: [], edit: [], delete: [], [mode]: [item] }, date, user)
      if (!reply) return undefined
      if (isDay(reply)) last = reply
    }
  }
  return last
}

function queuesOf(user: string | null): Queues {
  return { add: queueOf('add', user), edit: queueOf('edit', user), delete: queueOf('delete', user) }
}

function queueOf<Mode extends keyof Queues>(mode: Mode, user: string | null): Queues[Mode] {
  const stored = readWaiting(keys[mode], user)
  return (Array.isArray(stored) ? stored : []) as Queues[Mode]
}

function isEmpty(queues: Queues): boolean {
  return Object.values(queues).every((queue: unknown[]) => queue.length === 0)
}
