import { encodeForm, jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'

type Query = Record<string, unknown>

/** The longest wait for a reply in ms: what it holds up goes on then. */
const patience = 30_000

/** The tabs whose redemptions are on their way to the server. */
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
 * Asks, and hands in what was redeemed without a connection. The redemptions travel with one request at a time, so that
 * none is counted twice; they wait on when it gets no reply that `read` can make something of.
 */
export async function askWithRedemptions<T>(
  tabId: string,
  query: (offlineredeem: string | undefined) => Query,
  read: (json: unknown) => T | undefined,
): Promise<T | undefined> {
  const waiting = sending.has(tabId) ? null : LOYALTY_REPOSITORY.LoadPointsForOflline(tabId)
  if (!waiting) return read(await ask(query(undefined)))
  sending.add(tabId)
  try {
    const value = read(await ask(query(JSON.stringify(waiting))))
    if (value !== undefined) LOYALTY_REPOSITORY.RemovePointsForOflline(tabId, waiting.length)
    return value
  } finally {
    sending.delete(tabId)
  }
}
