import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { takeTurns } from '../core/person.ts'
import { savedCopies } from '../core/savedCopies.ts'
import { alerts } from '../ui/alerts.ts'

/** Whose texts stand under the plain keys. */
const ownerKey = 'FitnessTracker_user'

/** What the device keeps for the user of the fitness service. Those of other users have the user's name behind the key. */
const ownKeys = [
  'FitnessTracker',
  'FitnessTracker_requestData',
  'strJsonTrainingResult',
  'feedbackFitnessSession',
  'MRWFoodDiary',
  'MRWFoodDiaryItemsAdded',
  'MRWFoodDiaryItemsEdited',
  'MRWFoodDiaryItemsDeleted',
] as const

type OwnKey = (typeof ownKeys)[number]

/** The last change that waits for the service could not be stored. */
let isOnlyInMemory = false
let hasWarned = false

/**
 * The name of the user who is logged in to the fitness service; null for nobody. After a login under another name the
 * texts of the last user are put away until that one comes back.
 */
export function currentUser(): string | null {
  const user = local.getItem('login_user')
  if (user) takeTurns(ownerKey, ownKeys, user)
  return user
}

/** Reads what waits for the service. A reply may come when its user has gone. */
export function readWaiting(key: OwnKey, user: string | null): unknown {
  return readJson(local.getItem(keyOf(key, user)))
}

export function writeWaiting(key: OwnKey, user: string | null, value: unknown): void {
  const text = JSON.stringify(value)
  try {
    local.setItem(keyOf(key, user), text)
    isOnlyInMemory = false
  } catch {
    local.keep(keyOf(key, user), text)
    isOnlyInMemory = true
  }
}

/** What waits is the user's own: nobody else may send it, nor somebody who is logged out. */
export function maySendWaiting(user: string | null): boolean {
  return user !== null || local.getItem(ownerKey) === null
}

/** The last answer of the service to this user, for a start without a connection. */
export function savedAnswer(key: 'FitnessTracker' | 'MRWFoodDiary', user: string | null): unknown {
  return maySendWaiting(user) ? readJson(savedCopies.getAppConfInfoSaved(key)) : null
}

/** The service can't be reached: what could not be stored either is lost when the app closes. */
export function warnIfOnlyInMemory(): void {
  if (!isOnlyInMemory || hasWarned) return
  hasWarned = true
  alerts.alertSorry(
    'There is no room left on this device. Please keep the app open until you are online again, so that nothing is lost.',
  )
}

function keyOf(key: OwnKey, user: string | null): string {
  return user === null || user === local.getItem(ownerKey) ? key : `${key}_${user}`
}
