import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { alerts } from '../ui/alerts.ts'

/** The web app leaves its page to pay; this completes what was paid for, once per payment. */
export const paypalReturn = {
  async check(action_id: string): Promise<void> {
    const address = `${settings.serviceURL}checkActionPaypalSuccess.php`
    const reply = await request(address, { form: { action_id } })
    const result = jsonOf(reply)
    // Without a result the next start asks again.
    if (!isRecord(result)) return
    if (result.success === true && result.paypal_payment_success === true) complete()
    for (const key of ['paymentActionType', 'actionId', 'callbackReference']) {
      local.keep(`webappPaypalCallback_${key}`, '')
    }
  },
}

function complete(): void {
  switch (local.getItem('webappPaypalCallback_callbackReference') ?? '') {
    case 'cart_pay_complete':
      calls.cart_pay_complete?.()
      break
    case 'basket_paypalSuccess': {
      const basket = storedJson('json_ProductAdded_forShopping')
      if (Array.isArray(basket)) {
        state.json_ProductAdded_forShopping = basket
        local.removeItem('json_ProductAdded_forShopping')
      }
      calls.basket_purchaseCompleted?.()
      alerts.alert('Order Complete', 'Your order was successful')
      break
    }
    case 'submitBooking':
      alerts.alert('Booking Complete', 'Your booking was successful')
      break
  }
}
