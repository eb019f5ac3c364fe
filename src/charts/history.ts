import { local } from '../core/local.ts'
import { takeTurns } from '../core/person.ts'
import { storeTogether } from '../core/storeTogether.ts'
import { userKey } from './service.ts'

/** A question that was answered. */
export interface Exchange {
  question: string
  /** The service's answer as it came. */
  reply: string
  /** The days that it was about, as "2026-03-05". */
  start: string
  end: string
  /** When it was asked, as "05 Mar 2026 14:30". */
  time: string
}

/** Each part of the exchanges has a text of its own, with a ";" behind every entry. */
const keys: Record<keyof Exchange, string> = {
  question: 'chart_commands',
  reply: 'chart_responses',
  start: 'chart_start_dates',
  end: 'chart_end_dates',
  time: 'chart_timestamps',
}
const parts = Object.keys(keys) as (keyof Exchange)[]

/** Unicode's own twin of the semicolon. It looks the same, and ends no entry. */
const twin = '\u037e'

/** Exchanges that the phone has no room for, by user: they live as long as the page. */
const unsavedOf = new Map<string, Exchange[]>()

/** The questions that were asked on this phone, with their answers. */
export const history = {
  /** All exchanges, the oldest first. A history that lacks one of its parts can't be read, and goes. */
  read(): Exchange[] {
    const texts = storedTexts()
    const lists = parts.map((part) => texts[part]?.split(';') ?? [])
    if (!parts.every((part) => texts[part])) {
      forget()
      return unsaved()
    }
    const partsAt = (at: number) =>
      parts.map((part, list) => [part, lists[list]?.[at]?.replaceAll(twin, ';') ?? ''])
    // Behind the last ";" stands nothing.
    const stored = lists[0]?.slice(0, -1).map((_, at) => Object.fromEntries(partsAt(at)) as Exchange)
    return [...(stored ?? []), ...unsaved()]
  },

  add(exchange: Exchange): void {
    const waiting = [...unsaved(), exchange]
    unsavedOf.set(userKey(), waiting)
    const before = storedTexts()
    const longer = parts.map((part) => {
      const added = waiting.map((one) => `${withoutSemicolons(one, part)};`).join('')
      return [keys[part], (before[part] ?? '') + added]
    })
    try {
      // Lists of different length would give questions the answers of others.
      storeTogether(Object.fromEntries(longer) as Record<string, string>)
      unsavedOf.delete(userKey())
    } catch (error) {
      console.warn('The answer could not be stored', error)
    }
  },

  clear(): void {
    unsavedOf.delete(userKey())
    forget()
  },
}

function unsaved(): Exchange[] {
  return unsavedOf.get(userKey()) ?? []
}

function storedTexts(): Record<keyof Exchange, string | null> {
  takeTurns('chart_user', Object.values(keys), userKey())
  const entries = parts.map((part) => [part, local.getItem(keys[part])])
  return Object.fromEntries(entries) as Record<keyof Exchange, string | null>
}

function forget(): void {
  for (const part of parts) local.forget(keys[part])
}

/** In JSON, a semicolon can only stand inside a text, where its code means the same. */
function withoutSemicolons(exchange: Exchange, part: keyof Exchange): string {
  return exchange[part].replaceAll(';', part === 'reply' ? '\\u003b' : twin)
}
