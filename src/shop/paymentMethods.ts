import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { gatewayMethods, gatewayOf, noAddresses } from '../ordering/index.ts'
import type { PaymentGateway, PaymentMethod } from '../payment/index.ts'

/** How the shop takes payment, by the basket tab and the about document. */
export const paymentMethods = {
  /** The card gateway of the basket tab that was built last, if that has one. */
  basket_payment_gateway: false as PaymentGateway | false,

  useGatewayOf(tab: Tab): void {
    const gateway = gatewayOf(tab)
    // The shop charges nothing for a way to pay.
    if (gateway && gateway.id) {
      paymentMethods.basket_payment_gateway = { ...gateway, transaction_fee: undefined }
    }
  },

  getBasketPaymentMethods(): PaymentMethod[] {
    const gateway = paymentMethods.basket_payment_gateway
    const takesPaypal = state.json_AboutInfo?.paypal_enabled === true
    return [
      ...(takesPaypal ? [{ ref: 'paypal' as const, title: 'PayPal', ...noAddresses }] : []),
      ...(gateway ? gatewayMethods(gateway) : []),
    ]
  },
}
