import { isRecord } from '../core/isRecord.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { plus, wholeNumber, type LoyaltyTotals } from './amounts.ts'
import { loyaltyStore, type LoyaltyOffer } from './loyaltyStore.ts'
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
  /** Several offers may have one name. */
  offerId?: LoyaltyOffer['offer_id']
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
  const { mode, offer, offerId, points, password } = redemption
  const conditions = loyaltyStore.conditions(tab_id, offer, offerId)
  if (!conditions) return refuse(noConnection)
  const known = { ...conditions, redeem_mode: mode }
  // Since the form was opened.
  const isRepriced = wholeNumber(conditions.offerPointPrice?.points) !== wholeNumber(points)
  if (!redeemChecks.isAllowed(known, redemption, isRepriced, wrongCodeMessage)) return false

  const amounts = { points, checkins: 0, qrscans: 0 }
  // Nobody enters what else the offer costs: the server knows it by the name.
  const { checkins, qrscans } = conditions.offerPointPrice ?? {}
  const cost = { points, checkins, qrscans }
  const query = { ...baseQuery(tab_id), offer: offer || undefined, ...amounts, pass: password, mode }
  const isAward = mode === 'award'
  const masked = <T>(work: Promise<T>) => whileMasked(work, { msg: 'Updating...' })
  const before = await masked(pointsBefore(scheme))
  const totals = loyaltyStore.totals(tab_id)
  const send = () => (isAward ? award(tab_id, query, before) : askForChange(query))
  const reply = before === undefined ? undefined : await masked(send())
  if (isAward && reply === undefined) return refuse(noConnection)
  if (reply !== undefined && (!isRecord(reply) || reply.error)) {
    console.warn('The redemption was refused', isRecord(reply) ? reply.error : reply)
    return refuse(failed)
  }
  // A reload in this window or another may have brought totals that have it counted already.
  loyaltyStore.setTotals(tab_id, totals)
  if (reply === undefined) return keepForLater(scheme, redemption, before, cost)
  // The phone must not grant them again if the reload below gets no answer.
  if (isAward) loyaltyStore.setTotals(tab_id, plus(totals, reply))
  else scheme.getUserPoints().take(cost)
  scheme.showPoints(loyaltyStore.totals(tab_id))
  messages.tell('Success', isAward ? wording.added(reply) : wording.spent(cost))
  void scheme.update()
  return true
}

/**
 * The points that the server has: without an answer to what is sent next, they tell whether it has arrived. What waits goes
 * first. Undefined when nothing can be sent, NaN when the server refuses to tell them: then it answers what is sent next, too.
 */
async function pointsBefore(scheme: LoyaltyScheme): Promise<number | undefined> {
  const { tab_id } = scheme.getTab()
  const isWaiting = () => loyaltyStore.waitingRedemptions(tab_id) !== null
  if (isWaiting()) {
    const [points] = await Promise.all([askForPoints(tab_id), scheme.update()])
    if (isWaiting()) return Number.isNaN(points) ? points : undefined
  }
  return askForPoints(tab_id)
}

/** An award whose answer was lost may have been counted all the same: then the points have grown by it. */
async function award(tabId: string, query: { points: string }, before = NaN): Promise<unknown> {
  const reply = await askForChange(query)
  if (reply !== undefined) return reply
  const { points } = query
  const now = (await askForPoints(tabId, askForChange)) ?? NaN
  return now >= before + wholeNumber(points) ? { points } : undefined
}

/** Keeps a redemption on the phone: it goes to the server with the tab's next request. */
function keepForLater(
  scheme: LoyaltyScheme,
  { offer, points }: Redemption,
  before: number | undefined,
  cost: LoyaltyTotals,
): boolean {
  const { tab_id } = scheme.getTab()
  const amounts = { points, checkins: 0, qrscans: 0 }
  const entry = { ...amounts, offer, before: before ?? null }
  if (!loyaltyStore.keepRedemption(tab_id, entry)) return refuse(noConnection)
  let isGranted = false
  scheme.getUserPoints().take(
    cost,
    (totals) => {
      isGranted = true
      messages.tell('Success', wording.spent(cost))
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
