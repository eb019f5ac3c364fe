import { userAddresses } from '../../addresses/index.ts'
import { local } from '../../core/local.ts'
import { prices } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import { payment, paypal, type PaymentAddress, type PaymentMethod } from '../../payment/index.ts'
import { userSession } from '../../services/session.ts'
import { navigate } from '../../shell/navigate.ts'
import { isFillingIn } from '../../shell/page.ts'
import { alerts } from '../../ui/alerts.ts'
import { whileMasked } from '../../ui/whileMasked.ts'
import { cart } from '../cart/cart.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import type { CartItem } from '../types.ts'
import { customer, type AddressError } from './customer.ts'
import { paymentMethods } from './paymentMethods.ts'
import { paypalLines } from './paypalLines.ts'
import { purchaseOf } from './purchase.ts'
import { endFirstOffer, sending } from './sending.ts'
import { thisOrder, watchCart } from './thisOrder.ts'

/** Payments that follow the order: the server keeps it as awaiting payment until they are through. */
export const paymentRoutes = {
  order_posted: 0,

  async cart_pay_paypal({ paymentType = 'paypal' }: { paymentType?: 'paypal' | 'card' } = {}): Promise<
    false | void
  > {
    const address = await whileMasked(customer.cart_get_user_address())
    if (!isUsable(address)) return refuseAddress(address)
    const isStillWanted = watchCart()
    const order = await sending.sendOrderInfo(2)
    if (!order || !isStillWanted()) return false
    const paid = cart.lines
    const location_id = local.getItem('takeaway_paypal_locationID')
    await paypal.pay({
      currency: prices.getCurrencyCode(),
      paymentType,
      items: paypalLines(),
      desc: 'Takeaway order from App',
      custom: order,
      address,
      callback: (token) => paymentRoutes.cart_pay_complete(token, paid),
      callback_reference: 'cart_pay_complete',
      payment_action_type: 'takeaway',
      once: thisOrder(),
      paid,
      ...(location_id && { location_id }),
    })
  },

  async cart_pay_gateway(method: PaymentMethod): Promise<false | void> {
    const isStillWanted = watchCart()
    const order = await sending.sendOrderInfo(2)
    if (!order) return false
    // The checkout page opens with it.
    await whileMasked(userSession.refreshAccessToken())
    const gateway = paymentMethods.getAccountPaymentGateway()
    const address = await whileMasked(customer.cart_get_user_address())
    if (!isStillWanted()) return false
    if (!isUsable(address)) return refuseAddress(false)
    const paid = cart.lines
    payment.Checkout.checkoutWithPurchaseData({
      purchaseData: purchaseOf(order, gateway, { ...address, name: customer.contact().name }),
      opt_checkout: {
        gateway,
        selectedPaymentMethod: method,
        bypassShippingAddress: true,
        successFn: () => paymentRoutes.cart_pay_complete(undefined, paid),
        once: thisOrder(),
      },
    })
  },

  /** The order is paid: what it was for, or the whole cart. News of it may be late. */
  cart_pay_complete(_token?: string, paid: readonly CartItem[] = cart.lines, isLate = false): void {
    endFirstOffer()
    paymentRoutes.order_posted = 1
    sending.finishOrder(paid)
    sending.updateTakeawayLoyaltyCredit()
    loyaltyCredit.account_setLoyalty(Number(state.addToLoyalty))
    // The account tab opens on the history of orders.
    state.cachedButtonSelected = 1
    // The customer has gone on to something else by now.
    if (isLate && isFillingIn()) alerts.alert('Order Complete', 'Your order was successful')
    else navigate.changeToTab(null, 'account')
  },
}

function isUsable(address: PaymentAddress | AddressError | false): address is PaymentAddress | false {
  return address ? !('error' in address) : customer.paysWithoutAddress()
}

/** Says what is wrong with the address; without one, the customer can give it at once. */
function refuseAddress(address: PaymentAddress | AddressError | false): false {
  if (address && 'error' in address) {
    const { code, message } = address.error
    alerts.alert(code ? String(code) : 'Address Not Found', message)
    return false
  }
  alerts.alert('Address Not Found', 'Please set up your delivery address!', () => {
    void userAddresses.showDeliveryAddressPicker()
  })
  return false
}
