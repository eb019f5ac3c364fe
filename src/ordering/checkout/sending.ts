import { deviceId } from '../../core/device.ts'
import { isRecord } from '../../core/isRecord.ts'
import { local } from '../../core/local.ts'
import { firstRecordOf, jsonOf } from '../../core/request.ts'
import { person } from '../../core/person.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { PaymentMethod } from '../../payment/index.ts'
import { stringTools } from '../../core/tools/string.ts'
import { Analytics } from '../../services/analytics.ts'
import { userSession } from '../../services/session.ts'
import { navigate } from '../../shell/navigate.ts'
import { alerts } from '../../ui/alerts.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { pricing } from '../cart/pricing.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import { orderHistory } from '../orders/history.ts'
import { internalMode } from '../staff/internalMode.ts'
import { isTimeOver, orderTime } from '../times/orderTime.ts'
import type { CartItem } from '../types.ts'
import { orderDocument } from './orderDocument.ts'
import { paymentRoutes } from './paymentRoutes.ts'
import { thankYou } from './thankYou.ts'
import { thisOrder } from './thisOrder.ts'

/** To be served now, awaiting its payment, or awaiting the staff at the table. */
type OrderStatus = 0 | 2 | 3

type OrderId = string | number

/** Sends the order that the cart holds, and tidies up after it. */
export const sending = {
  /** Goes on once the customer has chosen how to pay. */
  async sendOrder(method: PaymentMethod): Promise<void> {
    switch (method.ref) {
      case 'cash':
      case 'phone':
        await sending.sendOrderInfo(0, true, true)
        break
      case 'paypal':
        await paymentRoutes.cart_pay_paypal()
        break
      case 'paypal_card':
        await paymentRoutes.cart_pay_paypal({ paymentType: 'card' })
        break
      case 'gateway':
        await paymentRoutes.cart_pay_gateway(method)
        break
    }
  },

  /** Gives the server's id of the order; false when there is none. The customer is told of every failure. */
  async sendOrderInfo(status: OrderStatus, showResult = false, clearCart = false): Promise<OrderId | false> {
    const closure = orderTime.takeaway_closureForOrderTime()
    if (closure) {
      alerts.alert('Closed', stringTools.escapeHtml(closure.reason))
      return false
    }
    if (isTimeOver()) {
      alerts.alertSorry(
        'The time that you have chosen is over. Please check out again to choose another one.',
      )
      return false
    }
    const ordered = cart.lines
    const order = orderDocument.createOrderInfo()
    // Only an order to be served now comes to something by itself.
    const once = { ...thisOrder(), isHarmless: status !== 0 }
    if (status !== 2 && pricing.appliedOffer()?.ref === 'first_offer') endFirstOffer()
    const userId = userSession.getUserId()
    const form = {
      appcode: settings.appcode,
      order,
      device_token: local.getItem('deviceToken') ?? '',
      status,
      ...(userId && { user_id: userId }),
    }
    const address = `${settings.serviceURL}sendOrder.php`
    const { changes } = person
    const reply = await waitingRequest(address, { form }, 'Sending your order', once)
    if (reply.ended === 'aborted') return false
    const answer = firstRecordOf(reply)
    if (!answer) {
      alerts.alertConnectionError(109)
      return false
    }
    takeResult(answer, changes === person.changes, clearCart ? ordered : undefined)
    const id = (answer.order_id as OrderId | undefined) || false
    // Nothing else tells why there is no payment, or nothing that staff could confirm.
    const isFruitless = status !== 0 && !id
    const isRefused = isFruitless || answer.order_status !== 'success'
    if (showResult || isFruitless) {
      if (isRefused && !answer.order_message) alerts.alertApiError()
      else thankYou.showThankPanel(answer.order_icon, answer.order_message)
    }
    return id
  },

  /** Staff have confirmed an order at the table. */
  async completeOrder(orderID: OrderId, _showResult = false, clearCart = false): Promise<boolean> {
    const form = {
      a: 'co',
      appcode: settings.appcode,
      orderID,
      pass: internalMode.getPassword(),
      uuid: deviceId(),
    }
    const reply = jsonOf(await waitingRequest(`${settings.serviceURL2}api/payment/staff.php`, { form }, ''))
    if (!isRecord(reply) || String(reply.success) !== 'true') return false
    if (clearCart) {
      sending.finishOrder()
      sending.updateTakeawayLoyaltyCredit()
    }
    return true
  },

  /** What was ordered is among the past orders now. The cart keeps what has come into it since. */
  finishOrder(ordered: readonly CartItem[] = cart.lines): void {
    orderHistory.saveOrderInLocal(ordered)
    cartLines.catchUp()
    const left = cartLines.linesWithout(ordered)
    // Note and tip were for this order, also when the next one is begun.
    cartLines.clearCartLocalStorage()
    cartLines.initCart()
    if (left.length > 0) cartLines.replaceLines(left)
  },

  /** Takes what was redeemed for an order off the customer's credit: that is always all of it. */
  updateTakeawayLoyaltyCredit(): void {
    if (state.redeem_discount_value > 0) {
      Analytics.takeawayLoyaltySpent(state.redeem_discount_value)
      loyaltyCredit.takeaway_loyaltyTotal = 0
      local.keep('takeaway_loyaltyTotalx100', 0)
    }
    state.redeem_discount_value = 0
  },

  goAccountPanel(): void {
    if (state.cachedButtonSelected !== null) state.cachedButtonSelected = 0
    navigate.changeToTabType('account')
  },
}

/** The offer for a first order is used up. */
export function endFirstOffer(): void {
  local.keep('first_offer_redeemed', true)
  state.firstOffer = false
  // An order that has to be sent again costs more now, and the cart must say so.
  cart.changed()
}

/** The dishes that were served leave the cart. The credit is for whoever has ordered, and nobody who has come since. */
function takeResult(
  answer: Record<string, unknown>,
  isSameUser: boolean,
  served?: readonly CartItem[],
): void {
  // These are paid outside the app: nothing later settles the credit.
  const isSettledNow = cart.paymentType === 'cash' || cart.paymentType === 'phone'
  if (answer.order_status === 'success') {
    if (isSettledNow) sending.updateTakeawayLoyaltyCredit()
    cart.timeslot = null
    if (served) sending.finishOrder(served)
  }
  const balance = parseFloat(String(answer.loyalty_available))
  state.addToLoyalty = isSameUser && balance >= 0 && balance
  if (isSettledNow && state.addToLoyalty !== false) loyaltyCredit.account_setLoyalty(balance)
}
