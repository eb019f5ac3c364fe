import { isRecord } from '../core/isRecord.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { wholeNumber } from './amounts.ts'
import type { LoyaltyFacade } from './facade.ts'
import { HtmlHelper } from './htmlHelper.ts'
import { LOYALTY_REPOSITORY, pointsOnServer } from './loyaltyStore.ts'
import { SecurityHelper } from './redeemChecks.ts'
import { askForChange, askForPoints, baseQuery } from './service.ts'
import { FormatHelper } from './wording.ts'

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
  facade: LoyaltyFacade,
  redemption: Redemption,
  wrongCodeMessage: string,
): Promise<boolean> {
  if (!FormatHelper.CheckRedeemings(redemption, true)) return false
  const { tab_id } = facade.GetTab()
  const { mode, offer, points, password } = redemption
  const conditions = LOYALTY_REPOSITORY.GetConditions(tab_id, offer)
  if (!conditions) return refuse(noConnection)
  const known = { ...conditions, redeem_mode: mode }
  if (!SecurityHelper.ValidateConditions(known, redemption, false, wrongCodeMessage)) return false

  const amounts = { points, checkins: 0, qrscans: 0 }
  const query = { ...baseQuery(tab_id), offer: offer || undefined, ...amounts, pass: password, mode }
  const isAward = mode === 'award'
  const reply = await whileMasked(isAward ? award(tab_id, query) : askForChange(query), {
    msg: 'Updating...',
  })
  if (reply === undefined) return isAward ? refuse(noConnection) : keepForLater(facade, redemption)
  if (!isRecord(reply) || reply.error) {
    console.warn('The redemption was refused', isRecord(reply) ? reply.error : reply)
    return refuse(failed)
  }
  // The phone must not grant them again if the reload below gets no answer.
  if (!isAward) facade.GetCalcPointsHelper().RemovePoints(amounts, (totals) => facade.showPoints(totals))
  HtmlHelper.Alert(
    'Success',
    isAward
      ? FormatHelper.SuccessAddedPointsMessage(reply)
      : FormatHelper.SuccessSpendedPointsMessage(amounts),
  )
  void facade.update()
  return true
}

/** An award whose answer was lost may have been counted all the same: then the points have grown by it. */
async function award(tabId: string, query: { points: string }): Promise<unknown> {
  const before = pointsOnServer(tabId)
  const reply = await askForChange(query)
  if (reply !== undefined) return reply
  const { points } = query
  return (await askForPoints(tabId)) === before + wholeNumber(points) ? { points } : undefined
}

/** Keeps a redemption on the phone: it goes to the server with the tab's next request. */
function keepForLater(facade: LoyaltyFacade, { offer, points }: Redemption): boolean {
  const { tab_id } = facade.GetTab()
  const amounts = { points, checkins: 0, qrscans: 0 }
  const entry = { ...amounts, offer }
  if (!LOYALTY_REPOSITORY.SavePointsForOflline(tab_id, entry)) return refuse(noConnection)
  let isGranted = false
  facade.GetCalcPointsHelper().RemovePoints(
    amounts,
    (totals) => {
      isGranted = true
      HtmlHelper.Alert('Success', FormatHelper.SuccessSpendedPointsMessage(amounts))
      const offers = LOYALTY_REPOSITORY.GetOffers(tab_id)
      if (offers) {
        const marked = offers.map((one) => ({
          ...one,
          canBeReemed: FormatHelper.GetMarkRemeed(one, totals),
        }))
        facade.offers.load(marked)
      }
      facade.showPoints(totals)
    },
    (reason) => {
      LOYALTY_REPOSITORY.RemovePointsForOflline(tab_id, [entry])
      refuse(`${noConnection} Error: ${reason}[newline]`)
    },
  )
  return isGranted
}

function refuse(message: string): false {
  HtmlHelper.Alert('Sorry', message)
  return false
}
