import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { alerts } from '../ui/alerts.ts'

/** What the payment has left in the local store, besides the reference of its completion. */
const keptNames = ['paymentActionType', 'actionId', 'callbackReference', 'redeemedLoyalty', 'grantedLoyalty']

/** The web app leaves its page to pay; this completes what was paid for, once per payment. */
export const paypalReturn = {
  async check(action_id: string): Promise<void> {
    const address = `${settings.serviceURL}checkActionPaypalSuccess.php`
    const reply = await request(address, { form: { action_id } })
    const result = jsonOf(reply)
    if (!isRecord(result)) {
      // It may be paid: the cart must not stay until the next start.
      window.addEventListener('online', () => void paypalReturn.check(action_id), { once: true })
      return
    }
    // Another tab may have been faster.
    if (kept('actionId') !== action_id) return
    const reference = kept('callbackReference')
    const isPaid = result.success === true && result.paypal_payment_success === true
    if (reference === 'basket_paypalSuccess') restoreBasket()
    if (isPaid) {
      restoreLoyalty()
      complete(reference)
    }
    for (const name of keptNames) local.keep(keyOf(name), '')
  },
}

function complete(reference: string): void {
  switch (reference) {
    case 'cart_pay_complete':
      calls.cart_pay_complete?.()
      break
    case 'basket_paypalSuccess':
      calls.basket_purchaseCompleted?.()
      alerts.alert('Order Complete', 'Your order was successful')
      break
    case 'submitBooking':
      alerts.alert('Booking Complete', 'Your booking was successful')
      break
  }
}

/** The basket lives in memory only, but for the time of a payment. */
function restoreBasket(): void {
  const basket = storedJson('json_ProductAdded_forShopping')
  if (!Array.isArray(basket)) return
  state.json_ProductAdded_forShopping = [...basket, ...(state.json_ProductAdded_forShopping ?? [])]
  local.removeItem('json_ProductAdded_forShopping')
  calls.updateTotalPrice_Number_Basket?.()
}

/** What the order has redeemed and earned, for the completion to settle. */
function restoreLoyalty(): void {
  state.redeem_discount_value = Number(kept('redeemedLoyalty'))
  const granted = readJson(kept('grantedLoyalty'))
  state.addToLoyalty = typeof granted === 'number' && granted
}

function kept(name: string): string {
  return local.getItem(keyOf(name)) ?? ''
}

function keyOf(name: string): string {
  return `webappPaypalCallback_${name}`
}
