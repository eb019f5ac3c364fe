import { countdown, type Countdown } from './countdown.ts'
import { hasSavedCopy } from './savedCopies.ts'
import { state } from './state.ts'

/** How long a start waits for what stays silent, in ms. With the screens built, the app then stands after 8 s. */
const longestWait = 7000

let limit: Countdown | undefined

/**
 * A phone that has started before has what it needs. So its start has one limit for all answers and code together: the
 * first silent request uses it up for the rest. A slow line is no dead one: the limit begins anew with each document.
 */
export const startLimit = {
  begin(): void {
    limit = hasSavedCopy('tabs') ? countdown(longestWait) : undefined
  },

  /** A document has arrived. A first start stays without a limit, also once it has stored its tab list. */
  renew(): void {
    limit?.renew()
  },

  /** The time in ms that is left; undefined on a phone's first start, and once the app stands. */
  left(): number | undefined {
    return state.app_firstLoad ? limit?.left() : undefined
  },
}
