import { hasSavedCopy } from './savedCopies.ts'
import { state } from './state.ts'

/** The longest wait of a start in ms. With the screens built, the app stands after 8 s at the latest. */
const longestWait = 7000

let end: number | undefined

/**
 * A phone that has started before has what it needs. So its start has one limit for all answers and code together: the
 * first silent request uses it up for the rest.
 */
export const startLimit = {
  begin(): void {
    end = hasSavedCopy('tabs') ? Date.now() + longestWait : undefined
  },

  /** The time in ms that is left; undefined on a phone's first start, and once the app stands. */
  left(): number | undefined {
    return end === undefined || !state.app_firstLoad ? undefined : Math.max(0, end - Date.now())
  },
}
