import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import type { PaymentGateway, PaymentMethod } from '../../payment/index.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import { gatewayMethods, gatewayOf, noAddresses } from './gateway.ts'

const title = localiseText.from('tab-cart-payment|button', { case: 'title' })

/** How the business takes payment for orders, by the account tab and the about document. */
export const paymentMethods = {
  getAccountPaymentGateway(): PaymentGateway | false {
    return gatewayOf(accountTab())
  },

  /** 1 when PayPal takes cards for businesses without a gateway. */
  getAccountPaypalCard(): unknown {
    return accountTab()?.paypal_card || false
  },

  /** The methods that customers can choose from, in this order. */
  getAccountPaymentMethods(): PaymentMethod[] {
    const { cash_disable, paypal_enabled, paypal_fee, allow_pay_by_phone, impulsepay_id } =
      state.json_AboutInfo ?? {}
    const gateway = paymentMethods.getAccountPaymentGateway()
    const accepts = loyaltyCredit.array_cash_mode
    accepts.Cash ||= String(cash_disable) !== '1'
    accepts.Gateway = gateway !== false && gateway.id !== null
    accepts.PayPal = paypal_enabled === true
    accepts.PayPal_Card =
      !accepts.Gateway && accepts.PayPal && Number(paymentMethods.getAccountPaypalCard()) === 1
    accepts.ImpulsePay = impulsepay_id !== ''
    accepts.Phone = allow_pay_by_phone === true

    const fee = paypal_fee as PaymentMethod['fee']
    return [
      ...(accepts.PayPal ? [{ ref: 'paypal' as const, title: 'PayPal', fee, ...noAddresses }] : []),
      ...(accepts.PayPal_Card
        ? [{ ref: 'paypal_card' as const, title: title('card'), fee, ...noAddresses }]
        : []),
      ...(accepts.Gateway && gateway ? gatewayMethods(gateway) : []),
      ...(accepts.Cash ? [{ ref: 'cash' as const, title: title('cash'), ...noAddresses }] : []),
      ...(accepts.Phone ? [{ ref: 'phone' as const, title: title('phone'), ...noAddresses }] : []),
    ]
  },
}

function accountTab(): Tab | undefined {
  return dispatch.findTab(state.json_TabInfo?.tabs, 'account')
}
