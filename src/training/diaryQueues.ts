import { exclusively } from '../core/exclusively.ts'
import { recordsIn } from '../core/isRecord.ts'
import { without } from '../core/without.ts'
import { askDiary, idsOf, isDay, likeness, showDay, shownDay } from './diaryData.ts'
import { Retries } from './service.ts'
import type { FoodDiaryEntry, FoodDiaryItem } from './types.ts'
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

/** What is added, edited and deleted; the last by its ids. */
export type Changes = { [Mode in keyof Queues]?: Queues[Mode] | undefined }

const retries = new Retries(() => void diaryQueues.sendFoodDiaryDataUpdatedWithInterval())
let sending: Promise<boolean> | undefined

/** Changes of the diary that the service could not be told. */
export const diaryQueues = {
  /** Keeps changes for later; those that are deleted are named by their ids. */
  saveFoodDiaryUpdateToLocal<Mode extends keyof Queues>(foods: Queues[Mode], mode: Mode): void {
    if (!Object.hasOwn(keys, mode)) return
    keep({ [mode]: foods }, currentUser())
    warnIfOnlyInMemory()
    void Promise.resolve(sending).then(() => retries.plan())
  },

  /** Sends what waits. False without an answer: then it tries again. */
  sendFoodDiaryDataUpdatedWithInterval(): Promise<boolean> {
    sending ??= sendNow()
    return sending
  },
}

/** What `tell` is about to send: stored with what waits, but sent by itself. */
const held = new Set<Changes>()

/**
 * Tells the service of a change of this day; without an answer it waits here. What waits already goes first, and no new entry
 * before the phone knows which ones the day has: by them it finds out later whether the entry has arrived.
 */
export async function tell(date: string, change: Changes): Promise<object | undefined> {
  const user = currentUser()
  // Stored first: the app may be closed before there is an answer.
  append(change, user)
  held.add(change)
  const hasSentOthers = await diaryQueues.sendFoodDiaryDataUpdatedWithInterval()
  return exclusively('fitnessDiet', async () => {
    const day = hasSentOthers && change.add ? await askDiary(date) : undefined
    held.delete(change)
    // Another window has sent it.
    if (!forget(change, user)) return askDiary(date)
    const isReached = hasSentOthers && user === currentUser()
    // Only what is sent can arrive without an answer.
    const known = isReached && isDay(day) ? idsOf(day) : undefined
    const changes = { ...change, add: change.add?.map((item) => ({ ...item, known })) }
    keep(changes, user)
    let reply = isReached ? day : undefined
    // Where even the day is refused, so is a new entry.
    if (isReached && (known || !change.add)) reply = await send(changes, date, user)
    if (!reply) {
      warnIfOnlyInMemory()
      retries.plan()
    } else if (!isDay(reply)) forget(changes, user)
    return reply
  })
}

async function sendNow(): Promise<boolean> {
  retries.cancel()
  const isReached = await exclusively('fitnessDiet', sendAll)
  sending = undefined
  if (!isReached) retries.plan()
  return isReached
}

async function sendAll(): Promise<boolean> {
  const user = currentUser()
  if (isEmpty(queuesOf(user)) || !maySendWaiting(user)) return true
  if (!(await forgetTaken(user))) return false
  const waiting = queuesOf(user)
  const { date } = shownDay()
  let reply = await send(waiting, date, user)
  const isOne = modes.reduce((sum, mode) => sum + waiting[mode].length, 0) === 1
  // Refused changes stay, and go out with the next one.
  if (reply && !isDay(reply) && !isOne) reply = await sendSingly(waiting, date, user)
  if (!reply || user !== currentUser()) return false
  retries.end()
  if (isEmpty(queuesOf(user)) && isDay(reply) && shownDay().date === date) showDay(reply)
  return true
}

/**
 * Forgets the new entries that the service has taken although its answer was lost, and notes of the others what it has before
 * they go out. False when it can't be asked.
 */
async function forgetTaken(user: string | null): Promise<boolean> {
  const known = new Map<string, FoodDiaryEntry['id'][]>()
  const replace = (items: FoodDiaryItem[], left: FoodDiaryItem[]) =>
    writeWaiting(keys.add, user, [...left, ...without(queueOf('add', user), items)])
  for (const date of new Set(queuesOf(user).add.map((item) => item.date))) {
    const day = await askDiary(date)
    // Somebody else's day tells nothing.
    if (!day || user !== currentUser()) return false
    if (!isDay(day)) continue
    const asked = queuesOf(user).add.filter((item) => item.date === date)
    const entries = recordsIn<FoodDiaryEntry>(day.entries)
    const left = asked.filter((item) => {
      const isNew = ({ id }: FoodDiaryEntry) => item.known && !item.known.map(String).includes(String(id))
      const taken = entries.findIndex((one) => isNew(one) && likeness(one) === likeness(item))
      // Each entry stands for one.
      if (taken >= 0) entries.splice(taken, 1)
      return taken < 0
    })
    known.set(date, idsOf(day))
    replace(
      asked,
      left.map((item) => ({ ...item, known: undefined })),
    )
  }
  // Only what is sent can arrive without an answer.
  const { add } = queuesOf(user)
  replace(
    add,
    add.map((item) => ({ ...item, known: known.get(item.date) ?? item.known })),
  )
  return true
}

/** Sends these changes, and forgets what the service has taken. */
async function send(changes: Changes, date: string, user: string | null): Promise<object | undefined> {
  const { add = [], edit = [], delete: remove = [] } = changes
  const added = add.map((item) => ({ ...item, known: undefined }))
  const reply = await askDiary(date, { add: [...added, ...edit], remove })
  if (isDay(reply)) forget(changes, user)
  return reply
}

function keep(changes: Changes, user: string | null): void {
  // Earlier changes of an entry must not come after these.
  const ids = [...(changes.edit ?? []).map(({ id }) => id), ...(changes.delete ?? [])]
  forget({ edit: queuesOf(user).edit.filter(({ id }) => ids.includes(id)) }, user)
  append(changes, user)
}

function append(changes: Changes, user: string | null): void {
  for (const mode of modes) {
    if (changes[mode]?.length) writeWaiting(keys[mode], user, [...queueOf(mode, user), ...changes[mode]])
  }
}

/** False when none of them waited any more. */
function forget(changes: Changes, user: string | null): boolean {
  let hasWaited = false
  for (const mode of modes) {
    const queue: unknown[] = queueOf(mode, user)
    const left = without(queue, changes[mode] ?? [])
    if (left.length === queue.length) continue
    writeWaiting(keys[mode], user, left)
    hasWaited = true
  }
  return hasWaited
}

/** One refused change must not hold the others back. Gives the last good answer; a refusal when it is the login's fault. */
async function sendSingly(waiting: Queues, date: string, user: string | null): Promise<object | undefined> {
  let last = await askDiary(date)
  for (const mode of modes) {
    const texts = waiting[mode].map((item) => JSON.stringify(item))
    // Equal ones go together: the one that arrives must not stand for another whose answer is lost.
    for (const text of new Set(texts)) {
      if (!isDay(last) || user !== currentUser()) return last
      const items = waiting[mode].filter((_, position) => texts[position] === text)
      const reply = await send({ [mode]: items }, date, user)
      if (!reply) return undefined
      if (isDay(reply)) last = reply
    }
  }
  return last
}

/** What goes out together. */
function queuesOf(user: string | null): Queues {
  const [add, edit, remove] = modes.map((mode) => {
    const apart = [...held].flatMap((change): unknown[] => change[mode] ?? [])
    return without<unknown>(queueOf(mode, user), apart)
  })
  return { add, edit, delete: remove } as Queues
}

function queueOf<Mode extends keyof Queues>(mode: Mode, user: string | null): Queues[Mode] {
  const stored = readWaiting(keys[mode], user)
  return (Array.isArray(stored) ? stored : []) as Queues[Mode]
}

function isEmpty(queues: Queues): boolean {
  return Object.values(queues).every((queue: unknown[]) => queue.length === 0)
}
