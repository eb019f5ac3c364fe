import { isRecord } from '../core/isRecord.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { plus, wholeNumber } from './amounts.ts'
import { loyaltyStore } from './loyaltyStore.ts'
import { messages } from './messages.ts'
import { redeemChecks } from './redeemChecks.ts'
import type { LoyaltyScheme } from './scheme.ts'
import { askForChange, askForPoints, baseQuery } from './service.ts'
import { wording } from './wording.ts'

/** What staff have entered. */
export interface Redemption {
  mode: 'redeem' | 'award'
  /** The offer's name; empty for points without one. */
  offer: string
  /** As typed. */
  points: string
  /** The staff code, typed or scanned. */
  password: string
}

const noConnection = 'No data connection, please try again later [newline]'
const failed = 'Your request could not be completed, please try again later. [newline]'

/** Redeems or awards points. False when staff can try again; the user is told in either case. */
export async function redeem(
  scheme: LoyaltyScheme,
  redemption: Redemption,
  wrongCodeMessage: string,
): Promise<boolean> {
  if (!redeemChecks.canBeSent(redemption, true)) return false
  const { tab_id } = scheme.getTab()
  const { mode, offer, points, password } = redemption
  const conditions = loyaltyStore.conditions(tab_id, offer)
  if (!conditions) return refuse(noConnection)
  const known = { ...conditions, redeem_mode: mode }
  if (!redeemChecks.isAllowed(known, redemption, false, wrongCodeMessage)) return false

  const amounts = { points, checkins: 0, qrscans: 0 }
  const query = { ...baseQuery(tab_id), offer: offer || undefined, ...amounts, pass: password, mode }
  const isAward = mode === 'award'
  const before = loyaltyStore.totals(tab_id)
  const reply = await whileMasked(isAward ? award(tab_id, query) : askForChange(query), {
    msg: 'Updating...',
  })
  if (isAward && reply === undefined) return refuse(noConnection)
  if (reply !== undefined && (!isRecord(reply) || reply.error)) {
    console.warn('The redemption was refused', isRecord(reply) ? reply.error : reply)
    return refuse(failed)
  }
  // A reload in this window or another may have brought totals that have it counted already.
  loyaltyStore.setTotals(tab_id, before)
  if (reply === undefined) return keepForLater(scheme, redemption)
  // The phone must not grant them again if the reload below gets no answer. Awards count, too: by the points it finds out
  // whether an earlier redemption has arrived.
  if (isAward) loyaltyStore.setTotals(tab_id, plus(before, reply))
  else scheme.getUserPoints().take(amounts)
  scheme.showPoints(loyaltyStore.totals(tab_id))
  messages.tell('Success', isAward ? wording.added(reply) : wording.spent(amounts))
  void scheme.update()
  return true
}

/** An award whose answer was lost may have been counted all the same: then the points have grown by it. */
async function award(tabId: string, query: { points: string }): Promise<unknown> {
  // The phone's own may lack what has just been earned, or a redemption whose answer was lost.
  const before = await askForPoints(tabId)
  if (Number.isNaN(before)) return undefined
  const reply = await askForChange(query)
  if (reply !== undefined) return reply
  const { points } = query
  const now = await askForPoints(tabId, askForChange)
  return now === before + wholeNumber(points) ? { points } : undefined
}

/** Keeps a redemption on the phone: it goes to the server with the tab's next request. */
function keepForLater(scheme: LoyaltyScheme, { offer, points }: Redemption): boolean {
  const { tab_id } = scheme.getTab()
  const amounts = { points, checkins: 0, qrscans: 0 }
  const entry = { ...amounts, offer }
  if (!loyaltyStore.keepRedemption(tab_id, entry)) return refuse(noConnection)
  let isGranted = false
  scheme.getUserPoints().take(
    amounts,
    (totals) => {
      isGranted = true
      messages.tell('Success', wording.spent(amounts))
      const offers = loyaltyStore.offers(tab_id)
      if (offers) {
        const marked = offers.map((one) => ({
          ...one,
          canBeReemed: redeemChecks.isCovered(one, totals),
        }))
        scheme.offers.load(marked)
      }
      scheme.showPoints(totals)
    },
    (reason) => {
      loyaltyStore.forgetRedemptions(tab_id, [entry])
      refuse(`${noConnection} Error: ${reason}[newline]`)
    },
  )
  return isGranted
}

function refuse(message: string): false {
  messages.tell('Sorry', message)
  return false
}
