import { exclusively } from '../core/exclusively.ts'
import { without } from '../core/without.ts'
import { askDiary, isDay, showDay, shownDay } from './diaryData.ts'
import type { FoodDiaryItem } from './types.ts'
import { currentUser, maySendWaiting, readWaiting, warnIfOnlyInMemory, writeWaiting } from './userData.ts'

const keys = {
  add: 'MRWFoodDiaryItemsAdded',
  edit: 'MRWFoodDiaryItemsEdited',
  delete: 'MRWFoodDiaryItemsDeleted',
} as const

interface Queues {
  add: FoodDiaryItem[]
  edit: FoodDiaryItem[]
  delete: (string | number)[]
}

const interval = 5000

let timer: ReturnType<typeof setTimeout> | undefined
let isSending = false

/** Changes of the diary that the service could not be told. */
export const diaryQueues = {
  /** Keeps changes for later; those that are deleted are named by their ids. */
  saveFoodDiaryUpdateToLocal<Mode extends keyof Queues>(foods: Queues[Mode], mode: Mode): void {
    if (!Object.hasOwn(keys, mode)) return
    const user = currentUser()
    writeWaiting(keys[mode], user, [...queueOf(mode, user), ...foods])
    warnIfOnlyInMemory()
    if (!isSending) schedule()
  },

  /** Sends what waits. Without an answer it tries again every few seconds. */
  async sendFoodDiaryDataUpdatedWithInterval(): Promise<void> {
    if (isSending) return
    clearTimeout(timer)
    timer = undefined
    isSending = true
    const isOpen = await exclusively('fitnessDiet', sendAll)
    isSending = false
    if (isOpen) schedule()
  },
}

/** The user has changed or deleted an entry once more: earlier changes of it must not come after that. */
export function forgetEdits(id: string | number): void {
  const user = currentUser()
  const edits = queueOf('edit', user)
  const left = edits.filter((item) => item.id !== id)
  if (left.length < edits.length) writeWaiting(keys.edit, user, left)
}

/** Whether there is something left to send soon. */
async function sendAll(): Promise<boolean> {
  const user = currentUser()
  const sent = queuesOf(user)
  if (isEmpty(sent) || !maySendWaiting(user)) return false
  const { date } = shownDay()
  const reply = await askDiary(date, { add: [...sent.add, ...sent.edit], remove: sent.delete })
  if (!reply) return true
  // Refused changes stay, and go out with the next one.
  if (!isDay(reply)) return false
  writeWaiting(keys.add, user, without(queueOf('add', user), sent.add))
  writeWaiting(keys.edit, user, without(queueOf('edit', user), sent.edit))
  writeWaiting(keys.delete, user, without(queueOf('delete', user), sent.delete))
  if (user !== currentUser()) return true
  if (!isEmpty(queuesOf(user))) return true
  if (shownDay().date === date) showDay(reply)
  return false
}

function schedule(): void {
  timer ??= setTimeout(() => void diaryQueues.sendFoodDiaryDataUpdatedWithInterval(), interval)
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
