import { deviceId } from '../core/device.ts'
import { exclusively } from '../core/exclusively.ts'
import { isRecord } from '../core/isRecord.ts'
import { encodeForm, jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { plus, worth } from './amounts.ts'
import { loyaltyStore, type OfflineRedemption } from './loyaltyStore.ts'

type Query = Record<string, unknown>

/** The tabs whose redemptions this window is handing in. */
const sending = new Set<string>()

/** What each request for a loyalty tab begins with. */
export function baseQuery(tabId: string): Query {
  return { appcode: settings.appcode, tab: tabId, icon_hires: 'true', devicetoken: deviceId() }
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
 * The user's points as the server has them, as `worth` counts; undefined without an answer, NaN when it refuses to tell. A change
 * whose answer was lost is under way until they tell of it: then `askForChange` asks.
 */
export async function askForPoints(tabId: string, send = ask): Promise<number | undefined> {
  const info = await send(baseQuery(tabId))
  if (!isRecord(info)) return undefined
  if (info.error) return NaN
  return isRecord(info.user) ? worth(info.user) : 0
}

/**
 * Asks, and hands in what was redeemed without an answer. The redemptions travel with one request at a time, also
 * when the app is open in several windows, so that none is counted twice. They wait on when it gets no reply; a refusal is one,
 * or they would be refused for ever, and hold back what comes after them.
 */
export async function askWithRedemptions(
  tabId: string,
  query: (offlineredeem: string | undefined) => Query,
  send = ask,
): Promise<unknown> {
  const isWaiting = loyaltyStore.waitingRedemptions(tabId) !== null
  if (!isWaiting || sending.has(tabId)) return send(query(undefined))
  sending.add(tabId)
  try {
    return await exclusively(`${settings.appcode}_loyalty_${tabId}`, async () => {
      // Another window may have handed them in by now.
      const waiting = await findUncounted(tabId)
      if (!waiting) return undefined
      const redemptions = waiting.map((one) => ({ ...one, before: undefined }))
      const reply = await send(query(waiting.length > 0 ? JSON.stringify(redemptions) : undefined))
      if (reply !== undefined) loyaltyStore.forgetRedemptions(tabId, waiting)
      return reply
    })
  } finally {
    sending.delete(tabId)
  }
}

/**
 * The redemptions that the server has to be told of. It may have counted those whose answer was lost: then its points have
 * fallen. None while the points are changing; undefined when the server can't be asked, and nobody should wait for it twice.
 */
async function findUncounted(tabId: string): Promise<OfflineRedemption[] | undefined> {
  const { begun, open } = changes
  const now = await askForPoints(tabId)
  if (now === undefined || Number.isNaN(now)) return undefined
  if (open > 0 || begun !== changes.begun) return []
  const waiting = loyaltyStore.waitingRedemptions(tabId) ?? []
  // An older version has noted nothing. The server had what the phone has left, and what was redeemed from then on.
  const hadBefore = (at: number) =>
    worth(waiting.slice(at).reduce((sum, one) => plus(sum, one), plus({}, loyaltyStore.totals(tabId))))
  const uncounted = waiting
    .filter(({ before }, at) => before === null || now >= (before ?? hadBefore(at)))
    .map((one) => ({ ...one, before: now }))
  loyaltyStore.setWaiting(tabId, uncounted)
  return uncounted
}

function addressOf(query: Query, flag: string): string {
  return `${settings.serviceURL}loyaltyData.php?${encodeForm(query)}${flag && `&${flag}`}`
}
