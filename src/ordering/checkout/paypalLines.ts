import { state } from '../../core/state.ts'
import type { PaypalOptions } from '../../payment/index.ts'
import { readAmount } from '../cart/amounts.ts'
import { cart } from '../cart/cart.ts'
import { pricing } from '../cart/pricing.ts'
import { shipping, ShippingCosts } from '../cart/shipping.ts'

type PaypalLine = Exclude<PaypalOptions['items'], false | undefined>[number]

export const offerTitles = { special_offer: 'Special Offer', first_offer: 'First Order Offer' }

/** The order as PayPal lists it: what is taken off, the delivery, each unit, then what is added. */
export function paypalLines(): PaypalLine[] {
  const value = pricing.itemsValue()
  const offer = pricing.appliedOffer()
  const collection = collectionRate()
  const lines: PaypalLine[] = [
    ...discount('Loyalty Discount', wholeCents(state.redeem_discount_value)),
    ...discount(offer ? offerTitles[offer.ref] + offer.desc : '', Number(offer?.value ?? 0)),
    ...discount('Collection Discount', wholeCents((collection / 100) * value)),
    ...(shipping.shippingCostApplies(value, cart.orderType)
      ? [{ name: 'Delivery', desc: '', amount: new ShippingCosts().cost_str.replaceAll(',', ''), qty: 1 }]
      : []),
    ...cart.lines.map(({ name, note, ordered_price }) => ({
      name,
      amount: ordered_price,
      desc: note || name,
    })),
    ...charge('Sales Tax', pricing.calculateSalesTaxFee()),
    ...charge('Tip', pricing.tip()),
  ]
  const sum = lines.reduce((total, { amount }) => total + (readAmount(amount) ?? 0), 0)
  return [
    ...lines,
    ...charge('PayPal fee', (sum * (readAmount(state.json_AboutInfo?.paypal_fee) ?? 0)) / 100),
  ]
}

/** The percentage that a collected order saves; 0 for others. */
export function collectionRate(): number {
  if (cart.orderType !== 'Collection') return 0
  return Math.max(0, readAmount(state.json_AboutInfo?.collection_discount) ?? 0)
}

function charge(name: string, amount: number): PaypalLine[] {
  return amount > 0 ? [{ name, amount }] : []
}

function discount(name: string, amount: number): PaypalLine[] {
  return amount > 0 ? [{ name, amount: -amount }] : []
}

/** Without the fraction of a cent. */
function wholeCents(amount: number): number {
  return Math.trunc(amount * 100) / 100
}
