import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { alerts } from '../ui/alerts.ts'

/** What the payment has left in the local store, besides the reference of its completion. */
const keptNames = ['paymentActionType', 'actionId', 'callbackReference', 'redeemedLoyalty', 'grantedLoyalty']

/** Between two questions that found no answer, in ms. */
const retryTime = 15_000

/** The web app leaves its page to pay; this completes what was paid for, once per payment. */
export const paypalReturn = {
  async check(action_id: string): Promise<void> {
    const address = `${settings.serviceURL}checkActionPaypalSuccess.php`
    const reply = await request(address, { form: { action_id }, timeout: patience })
    const result = jsonOf(reply)
    if (!isRecord(result)) {
      checkAgain(action_id)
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

/** An unanswered order may be paid: the cart must not stay until the next start. */
function checkAgain(action_id: string): void {
  const check = () => {
    clearTimeout(timer)
    window.removeEventListener('online', check)
    if (kept('actionId') === action_id) void paypalReturn.check(action_id)
  }
  const timer = setTimeout(check, retryTime)
  window.addEventListener('online', check)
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
