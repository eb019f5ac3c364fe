import { local } from './local.ts'
import type { UserChange } from './feature.ts'
import { registry } from './registry.ts'

const followers = new Set<() => void>()

/** The key of who was at the phone at the first start after a version that noted nobody: what it has left is theirs. */
const firstKey = 'first_user'

/** Who is at the phone. What was asked for or loaded before the last change belongs to somebody else. */
export const person = {
  /**
   * Counts the logins and logouts, those in other windows too. Who keeps something of a person in memory compares it at
   * the next look; features that must act at once have `onUserChange`.
   */
  changes: 0,
  /** The id of who is at the phone, as the session knows it; "null" for a visitor. */
  user: (): string => 'null',
  /** Called once at each start, before anybody can log in or out. */
  begin(): void {
    if (local.getItem(firstKey) === null) local.keep(firstKey, person.user())
  },
  /** Told after the features, until the returned function is called. */
  follow(follower: () => void): () => void {
    followers.add(follower)
    return () => followers.delete(follower)
  },

  /**
   * What was asked for in a person's name; undefined when somebody else is at the phone by then: nothing of it is for them,
   * not even that it failed.
   *
   *     const reply = await person.ifStillHere(request(address, { form }))
   *     if (!reply) return
   */
  async ifStillHere<T>(work: Promise<T>): Promise<T | undefined> {
    const { changes } = person
    const result = await work
    return changes === person.changes ? result : undefined
  },

  /** Somebody has logged in or out, by whatever road. */
  changed(change: UserChange = { hasLeft: false }): void {
    person.changes++
    person.tell(change)
  },

  tell(change: UserChange): void {
    for (const feature of registry.features()) registry.ask(() => feature.onUserChange?.(change))
    for (const follower of followers) registry.ask(follower)
  },
}

/**
 * Texts of a person in the local store: those of whoever is at the phone stand under the plain keys, those of others wait
 * with their names behind the key. What older versions have stored belongs to who was there at the first start after them or,
 * in a service with a login of its own, to the first who asks.
 */
export function takeTurns(ownerKey: string, keys: readonly string[], user: string): void {
  const known = local.getItem(ownerKey)
  if (user === known) return
  // A service with a login of its own knows nobody by these names.
  const first = user === person.user() ? local.getItem(firstKey) : null
  const owner = known ?? first ?? user
  const spareKey = `${ownerKey}_spare`
  local.forget(spareKey)
  const moves =
    owner === user ? [] : keys.flatMap((key) => [take(key, `${key}_${owner}`), take(`${key}_${user}`, key)])
  // Without the name, what the user stores would be the next one's.
  keepFirst(ownerKey, user)
  for (const { name, text } of moves) if (text !== null) keepFirst(name, text)
  // The store may be full when the next one comes, and names need room, too.
  local.keep(spareKey, ' '.repeat(keys.length * `_${user}`.length + longestName))
}

/** Room for the name of any owner, in characters. */
const longestName = 50

/** Keeps a text in the place of directories, if need be. */
function keepFirst(key: string, text: string): void {
  try {
    local.setItem(key, text)
  } catch {
    local.keep(key, text)
  }
}

/** Takes a text out of the store, to be kept under another name. */
function take(key: string, name: string): { name: string; text: string | null } {
  const text = local.getItem(key)
  if (text !== null) local.forget(key)
  return { name, text }
}
