import { hasSavedCopy } from './savedCopies.ts'
import { state } from './state.ts'

/** How long a start waits for what stays silent, in ms. With the screens built, the app then stands after 8 s. */
const longestWait = 7000

/** How often the start looks at the clock, and from which pause on the phone has slept, in ms. */
const [checkInterval, longestPause] = [500, 2000]

let end: number | undefined
let [lookedAt, asleep] = [0, 0]

/**
 * A phone that has started before has what it needs. So its start has one limit for all answers and code together: the
 * first silent request uses it up for the rest. A slow line is no dead one: the limit begins anew with each document.
 */
export const startLimit = {
  begin(): void {
    end = hasSavedCopy('tabs') ? awakeTime() + longestWait : undefined
    const watch = setInterval(() => {
      awakeTime()
      if (!state.app_firstLoad) clearInterval(watch)
    }, checkInterval)
  },

  /** A document has arrived. A first start stays without a limit, also once it has stored its tab list. */
  renew(): void {
    if (end !== undefined) end = awakeTime() + longestWait
  },

  /** The time in ms that is left; undefined on a phone's first start, and once the app stands. */
  left(): number | undefined {
    return end === undefined || !state.app_firstLoad ? undefined : Math.max(0, end - awakeTime())
  },
}

/** A clock in ms that sleeps with the phone: people leave an app that starts, and that is no silent line. */
function awakeTime(): number {
  const pause = Date.now() - lookedAt
  if (pause > longestPause) asleep += pause
  lookedAt += pause
  return lookedAt - asleep
}
