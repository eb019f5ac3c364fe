import { isRecord } from '../core/isRecord.ts'
import { patience, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { decorations } from './decorations.ts'
import type { DirectoryCategory, DirectoryListing } from './types.ts'

/** Where the service was told the phone is: it measures the distances from there. */
export interface Place {
  lat?: unknown
  long?: unknown
}

export type DirectoryReply =
  | { kind: 'listings'; listings: DirectoryListing[]; from: Place }
  | { kind: 'categories'; categories: DirectoryCategory[] }
  /** Nothing was found: no text at all, or nothing in place of a list. */
  | { kind: 'empty' }
  | { kind: 'unreadable'; text: string }
  /** Readable, but with neither listings nor categories. */
  | { kind: 'other'; json: unknown }
  | { kind: 'failed' }

interface DirectoryRequestOptions {
  /** Parameters that come before all others. */
  first?: Record<string, unknown>
  /** The app waits below a mask with this text. */
  msg?: string
  timeout?: number
}

/**
 * What the directory holds for these parameters, ready to be shown and kept.
 *
 *     const answer = await askDirectory({ directory_id: id, ...here() }, { msg: 'Loading...' })
 *     if (answer.kind === 'listings') openListings(skin, { listings: answer.listings, id, title })
 */
export async function askDirectory(
  query: Record<string, unknown>,
  { first, msg, timeout = patience }: DirectoryRequestOptions = {},
): Promise<DirectoryReply> {
  const options = { query: { ...first, appcode: settings.appcode, ...query }, timeout }
  return readReply(
    msg ? await waitingRequest(directoryAddress(), options, msg) : await request(directoryAddress(), options),
    { lat: query.lat, long: query.long },
  )
}

export function directoryAddress(): string {
  return `${settings.serviceURL}getDirectory_new.php`
}

/** The position as the directory wants it; nothing while the phone still looks for it. */
export function here(): { lat?: number; long?: number } {
  const { lat, lon } = state.currentPosForDirectory ?? {}
  return lat === undefined || lon === undefined ? {} : { lat, long: lon }
}

/** Whether the phone has been asked where it is and neither knows nor refuses to say. */
export function isPositionAwaited(): boolean {
  return state.currentPosForDirectory !== null && here().lat === undefined
}

/** Waits for the phone's position, but not longer than `time` ms. */
export async function positionKnown(time: number): Promise<void> {
  const end = performance.now() + time
  while (isPositionAwaited() && performance.now() < end) await wait(50)
}

function readReply(reply: Reply, from: Place): DirectoryReply {
  if (reply.ended !== 'answer') return { kind: 'failed' }
  const { text } = reply
  if (!text) return { kind: 'empty' }
  let json: unknown
  try {
    json = JSON.parse(text)
  } catch {
    return { kind: 'unreadable', text }
  }
  const { location: listings, directory: categories } = isRecord(json) ? json : {}
  if (Array.isArray(listings)) {
    return { kind: 'listings', listings: listings.filter(isRecord).map(decorateListing), from }
  }
  if (Array.isArray(categories)) {
    return { kind: 'categories', categories: categories.filter(isRecord).map(decorateCategory) }
  }
  if ([listings, categories].some((list) => list === null || list === '')) return { kind: 'empty' }
  return { kind: 'other', json }
}

function decorateListing(listing: Record<string, unknown>): DirectoryListing {
  return {
    ...listing,
    location_voucher_flag: decorations.voucherMark(listing.location_voucher_flag),
    location_range: decorations.distance(listing.location_range),
    location_icon: decorations.listingIcon(listing.location_icon),
  }
}

function decorateCategory(category: Record<string, unknown>): DirectoryCategory {
  return { ...category, directory_icon: decorations.categoryIcon(category.directory_icon) }
}
