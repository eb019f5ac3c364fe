import { exclusively } from '../core/exclusively.ts'
import { encodeForm, jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'

type Query = Record<string, unknown>

/** The tabs whose redemptions this window is handing in. */
const sending = new Set<string>()

/** What each request for a loyalty tab begins with. */
export function baseQuery(tabId: string): Query {
  return { appcode: settings.appcode, tab: tabId, icon_hires: 'true', devicetoken: state.device_uuid }
}

/** The JSON reply to a request for a loyalty tab; undefined when there is none that can be read. */
export async function ask(query: Query, flag = ''): Promise<unknown> {
  const address = `${settings.serviceURL}loyaltyData.php?${encodeForm(query)}${flag && `&${flag}`}`
  return jsonOf(await request(address, { fresh: true, timeout: patience }))
}

/**
 * Asks, and hands in what was redeemed without a connection. The redemptions travel with one request at a time, also
 * when the app is open in several windows, so that none is counted twice; they wait on when it gets no reply that `read`
 * can make something of.
 */
export async function askWithRedemptions<T>(
  tabId: string,
  query: (offlineredeem: string | undefined) => Query,
  read: (json: unknown) => T | undefined,
): Promise<T | undefined> {
  const isWaiting = LOYALTY_REPOSITORY.LoadPointsForOflline(tabId) !== null
  if (!isWaiting || sending.has(tabId)) return read(await ask(query(undefined)))
  sending.add(tabId)
  try {
    return await exclusively(`${settings.appcode}_loyalty_${tabId}`, async () => {
      // Another window may have handed them in by now.
      const waiting = LOYALTY_REPOSITORY.LoadPointsForOflline(tabId)
      const value = read(await ask(query(waiting ? JSON.stringify(waiting) : undefined)))
      if (waiting && value !== undefined) LOYALTY_REPOSITORY.RemovePointsForOflline(tabId, waiting.length)
      return value
    })
  } finally {
    sending.delete(tabId)
  }
}
