import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import type { Tab } from '../../core/types.ts'
import type { PaymentGateway, PaymentMethod } from '../../payment/index.ts'
import { localiseText } from '../../ui/localiseText.ts'

/** What a method says that needs no address of the payer. */
export const noAddresses = { skipInAppDeliveryAddress: true, skipInAppBillingAddress: true }

/** The card gateway that the owner has set on a tab. Only the first one counts. */
export function gatewayOf(tab: Tab | undefined): PaymentGateway | false {
  const gateways = readJson(tab?.payment_gateways)
  const first: unknown = Array.isArray(gateways) ? gateways[0] : undefined
  if (!isRecord(first)) return false
  return { id: null, title: 'Card', ...first, cards: Array.isArray(first.cards) ? first.cards : [] }
}

/** The ways to pay that a gateway offers: PayPal, and cards. */
export function gatewayMethods({
  type,
  cards: accepted,
  transaction_fee: fee,
}: PaymentGateway): PaymentMethod[] {
  const cards = accepted.filter((card) => card !== 'paypal')
  const common = { ref: 'gateway' as const, type, fee }
  return [
    ...(accepted.includes('paypal')
      ? [{ ...common, title: 'PayPal', subType: 'paypal' as const, ...noAddresses }]
      : []),
    ...(cards.length > 0 ? [{ ...common, title: cardTitle(), subType: 'card' as const, cards }] : []),
  ]
}

function cardTitle(): string {
  return localiseText.getText('tab-cart-payment|button|card', { case: 'title' })
}
