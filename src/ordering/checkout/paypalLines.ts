import { state } from '../../core/state.ts'
import type { PaypalOptions } from '../../payment/index.ts'
import { cart } from '../cart/cart.ts'
import { plain } from '../cart/lineIdentity.ts'
import { lineNote } from '../cart/lineNote.ts'
import { pricing } from '../cart/pricing.ts'

type PaypalLine = Exclude<PaypalOptions['items'], false | undefined>[number]

export const offerTitles = { special_offer: 'Special Offer', first_offer: 'First Order Offer' }

/** The order as PayPal lists it: what is taken off, the delivery, each unit, then what is added. */
export function paypalLines(): PaypalLine[] {
  const offer = pricing.appliedOffer()
  const { loyalty, offer: saved, collection, delivery, tax, tip } = pricing.charges()
  return [
    ...charge('Loyalty Discount', -loyalty),
    ...charge(offer ? offerTitles[offer.ref] + offer.desc : '', -saved),
    ...charge('Collection Discount', -collection),
    ...charge('Delivery', delivery),
    ...cart.lines.map((line) => ({
      name: plain(line.name),
      // A dish without any price is free.
      amount: line.ordered_price || 0,
      desc: lineNote.tidy(line.note).replaceAll('<br>', ' ') || plain(line.name),
    })),
    ...charge('Sales Tax', tax),
    ...charge('Tip', tip),
    ...charge('PayPal fee', pricing.serviceCharge(state.json_AboutInfo?.paypal_fee)),
  ]
}

function charge(name: string, amount: number): PaypalLine[] {
  return amount === 0 ? [] : [{ name, amount }]
}
