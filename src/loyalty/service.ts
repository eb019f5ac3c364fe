import { exclusively } from '../core/exclusively.ts'
import { isRecord } from '../core/isRecord.ts'
import { encodeForm, jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { plus, wholeNumber } from './amounts.ts'
import { loyaltyStore, pointsOnServer, type OfflineRedemption } from './loyaltyStore.ts'

type Query = Record<string, unknown>

/** The tabs whose redemptions this window is handing in. */
const sending = new Set<string>()

/** What each request for a loyalty tab begins with. */
export function baseQuery(tabId: string): Query {
  return { appcode: settings.appcode, tab: tabId, icon_hires: 'true', devicetoken: state.device_uuid }
}

/** Requests that change the totals: how many have begun, and how many are under way. */
const changes = { begun: 0, open: 0 }

/** The JSON reply to a request for a loyalty tab; undefined when there is none that can be read. */
export async function ask(query: Query, flag = ''): Promise<unknown> {
  return jsonOf(await request(addressOf(query, flag), { fresh: true, timeout: patience }))
}

/** The same for a request that changes the totals. */
export async function askForChange(query: Query, flag = ''): Promise<unknown> {
  changes.begun++
  changes.open++
  try {
    return await ask(query, flag)
  } finally {
    changes.open--
  }
}

/**
 * The user's points as the server has them; NaN when it can't be asked. A change whose answer was lost is under way until
 * they tell of it: then `askForChange` asks.
 */
export async function askForPoints(tabId: string, send = ask): Promise<number> {
  const info = await send(baseQuery(tabId))
  if (!isRecord(info) || info.error) return NaN
  return (isRecord(info.user) && wholeNumber(info.user.points)) || 0
}

/**
 * Asks, and hands in what was redeemed without an answer. The redemptions travel with one request at a time, also
 * when the app is open in several windows, so that none is counted twice; they wait on when it gets no reply that `read`
 * can make something of.
 */
export async function askWithRedemptions<T>(
  tabId: string,
  query: (offlineredeem: string | undefined) => Query,
  read: (json: unknown) => T | undefined,
  send = ask,
): Promise<T | undefined> {
  const isWaiting = loyaltyStore.waitingRedemptions(tabId) !== null
  if (!isWaiting || sending.has(tabId)) return read(await send(query(undefined)))
  sending.add(tabId)
  try {
    return await exclusively(`${settings.appcode}_loyalty_${tabId}`, async () => {
      // Another window may have handed them in by now.
      const waiting = await findUncounted(tabId)
      const value = read(await send(query(waiting.length > 0 ? JSON.stringify(waiting) : undefined)))
      if (value !== undefined) loyaltyStore.forgetRedemptions(tabId, waiting)
      return value
    })
  } finally {
    sending.delete(tabId)
  }
}

/**
 * The redemptions that the server has to be told of. It may have counted some whose answer was lost: its points tell. None
 * when it can't be asked, or the points are changing at this moment.
 */
async function findUncounted(tabId: string): Promise<OfflineRedemption[]> {
  const waiting = loyaltyStore.waitingRedemptions(tabId) ?? []
  const before = pointsOnServer(tabId)
  if (waiting.length === 0 || Number.isNaN(before)) return waiting
  const { begun, open } = changes
  const now = await askForPoints(tabId)
  if (Number.isNaN(now) || open > 0 || begun !== changes.begun) return []
  const counted = findSum(waiting, before - now)
  loyaltyStore.forgetRedemptions(tabId, counted)
  // The next answer may be lost, too: then only the points from before it tell what it was for.
  const missed = { points: now - pointsOnServer(tabId) }
  loyaltyStore.setTotals(tabId, plus(loyaltyStore.totals(tabId), missed))
  return waiting.filter((one) => !counted.includes(one))
}

/**
 * Those by which the points may have fallen so far, and as few points of them as will do: something earned meanwhile hides a
 * part of the fall. None when all together don't explain it.
 */
function findSum(redemptions: OfflineRedemption[], points: number): OfflineRedemption[] {
  const sums = new Map<number, OfflineRedemption[]>([[0, []]])
  for (const one of redemptions) {
    for (const [sum, parts] of [...sums]) {
      const more = sum + wholeNumber(one.points)
      if (!sums.has(more)) sums.set(more, [...parts, one])
    }
  }
  const enough = Math.min(...[...sums.keys()].filter((sum) => sum >= points))
  return sums.get(enough) ?? []
}

function addressOf(query: Query, flag: string): string {
  return `${settings.serviceURL}loyaltyData.php?${encodeForm(query)}${flag && `&${flag}`}`
}
