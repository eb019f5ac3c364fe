import { position } from '../services/position.ts'
import { userPreferences } from '../services/userPreferences.ts'
import { keepAnswer } from './directoryStore.ts'
import { askDirectory, here, type DirectoryReply, type Place } from './service.ts'
import type { DirectoryListing, Id } from './types.ts'

type Take = (listings: readonly DirectoryListing[]) => void

/** Not worth another download, in degrees: about a kilometre. */
const near = 0.01

/** The kept lists whose distances may be wrong, with the place from which they were measured. */
const doubtful = new Map<string, Place>()

/** The lists on the screens, with their categories. */
const shown = new Map<Take, string>()

/**
 * Distances in kept lists. Many lists are asked for before the phone has said where it is, with the place of the last start,
 * one that stands in, or none. They are asked for again as soon as it says so.
 */
export const distances = {
  check(categoryId: Id, from: Place): void {
    doubtful.set(String(categoryId), from)
    position.follow(correct)
    correct()
  },

  /** Hands over the listings of a category when their distances have been put right. Gives the function that ends it. */
  follow(categoryId: Id, take: Take): () => void {
    shown.set(take, String(categoryId))
    return () => shown.delete(take)
  },

  /** Asks for the listings of a category anew, for the lists that show them. Without any, the service may say nothing. */
  renewList(categoryId: Id): Promise<void> {
    return measureAgain(String(categoryId), here(), { kind: 'listings', listings: [], from: here() })
  },
}

function correct(): void {
  if (!userPreferences.hasPosition()) return
  const lists = [...doubtful]
  doubtful.clear()
  for (const [id, from] of lists) if (!isNear(from, here())) void measureAgain(id, from)
}

async function measureAgain(id: string, from: Place, nothing?: DirectoryReply): Promise<void> {
  const reply = await askDirectory({ directory_id: id, ...here() })
  const answer = (reply.kind === 'empty' && nothing) || reply
  keepAnswer(id, answer)
  // The phone will look for its position again.
  if (answer.kind === 'failed') doubtful.set(id, from)
  if (answer.kind !== 'listings') return
  for (const [take, categoryId] of shown) if (categoryId === id) take(answer.listings)
}

function isNear(one: Place, other: Place): boolean {
  const ways = [Number(one.lat) - Number(other.lat), Number(one.long) - Number(other.long)]
  return ways.every((way) => Math.abs(way) < near)
}
