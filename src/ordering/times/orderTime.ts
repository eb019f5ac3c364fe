import { state } from '../../core/state.ts'
import { cart } from '../cart/cart.ts'
import { isWithin, openingTimes, type Closure, type WeeklyTimes } from './openingTimes.ts'
import { readTime } from './orderingTimes.ts'

/** When the customer has seen the times to choose from, in ms. */
let shownAt = Infinity

export function noteTimesShown(): void {
  shownAt = Date.now()
}

/** Whether the chosen time has passed since then: somebody has taken long to pay. */
export function isTimeOver(): boolean {
  const { timeslot } = cart
  if (!timeslot || timeslot === 'asap') return false
  const end = readTime(timeslot.endTime).getTime()
  return shownAt < end && end < Date.now()
}

/** Whether the business can serve at the time that the order is for. */
export const orderTime = {
  takeaway_closureForOrderTime(): Closure | false {
    const { timeslot } = cart
    // The moment itself: its text is on the clocks of the business.
    const date = timeslot && timeslot !== 'asap' ? readTime(timeslot.startTime) : new Date()
    const options = { date, module: 'takeaway' }
    const isOnlyWhileOpen = state.json_AboutInfo?.order_while_open === '1'
    return (
      openingTimes.holidayClosureForDate(options) || (isOnlyWhileOpen && openingTimes.closureForDate(options))
    )
  },

  /** Whether some weekly times hold a moment, on the phone's clocks. Without any it is always open. */
  isCurrentlyOpen(times: WeeklyTimes | null | undefined, date = new Date()): boolean {
    return !times || isWithin(times, date)
  },
}
