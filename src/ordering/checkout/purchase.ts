import { userAddresses } from '../../addresses/index.ts'
import { deviceId } from '../../core/device.ts'
import { local } from '../../core/local.ts'
import { hundredths, prices, readAmount } from '../../core/prices.ts'
import type { PaymentAddress, PaymentGateway, PurchaseData } from '../../payment/index.ts'
import { userSession } from '../../services/session.ts'
import { cart } from '../cart/cart.ts'
import { lineNote } from '../cart/lineNote.ts'
import { pricing, type Charges } from '../cart/pricing.ts'
import { offerTitles } from './paypalLines.ts'

type Fee = NonNullable<PurchaseData['fees']>[number]

/** What a card gateway is to charge for the cart, in whole hundredths. */
export function purchaseOf(
  order: string | number,
  gateway: PaymentGateway | false,
  address: PaymentAddress,
): PurchaseData {
  const items = cart.lines.map(({ id, category, name, ordered_price, note }) => ({
    id: Number(id),
    category,
    title: name,
    price: hundredths(readAmount(ordered_price) ?? 0),
    qty: 1,
    ...(lineNote.tidy(note) && { note: lineNote.tidy(note) }),
  }))
  const charges = pricing.charges()
  const fees = orderFees(charges)
  const delivery = deliveryOf(address, charges.delivery)
  const price =
    items.reduce((sum, item) => sum + item.price, 0) +
    fees.reduce((sum, one) => sum + one.value, 0) +
    (delivery.price ?? 0)
  // The gateway's own charge comes last: it is taken from all the rest.
  const rate = gateway && gateway.transaction_fee
  const charge = fee('Transaction fee', 'transaction_fee', pricing.serviceCharge(rate))
  return {
    action_id: Number(order),
    items,
    fees: [...fees, ...charge],
    delivery,
    currency: prices.getCurrencyCode() || '',
    price: charge.reduce((sum, one) => sum + one.value, price),
    payment: { gateway_id: gateway && gateway.id, address },
    user: { ...payer(), address },
    device: { uuid: deviceId(), ...deviceToken() },
  }
}

function orderFees({ loyalty, offer: saved, tax, tip, collection }: Charges): Fee[] {
  const offer = pricing.appliedOffer()
  return [
    ...discount('Loyalty Discount', 'loyalty_discount', loyalty),
    ...(offer ? discount(offerTitles[offer.ref] + offer.desc, offer.ref, saved) : []),
    ...fee('Sales Tax', 'sales_tax', tax),
    ...fee('Tips', 'tips', tip),
    ...discount('Collection Discount', 'collection_discount', collection),
  ]
}

function deliveryOf(address: PaymentAddress, cost: number): NonNullable<PurchaseData['delivery']> {
  if (cart.orderType === 'Collection') return { type: 'collection' }
  return { type: 'delivery', address, ...(cost > 0 && { price: hundredths(cost) }) }
}

/** Who pays; the account's full name stands in for names that the address lacks. */
function payer() {
  const { firstname, lastname } = userAddresses.getPrimaryDeliveryAddress() ?? {}
  const names = local.getItem('user_fullname')?.trim().split(/\s+/) ?? []
  const id = userSession.isLoggedIn() && userSession.getUserId()
  const isNamed = (firstname && lastname) || !names[0]
  return {
    ...(id && { id }),
    firstname: (isNamed ? firstname : names[0]) ?? '',
    lastname: (isNamed ? lastname : names.at(-1)) ?? '',
  }
}

function deviceToken() {
  const deviceToken = local.getItem('deviceToken')
  return deviceToken ? { deviceToken } : {}
}

function fee(title: string, ref: string, amount: number): Fee[] {
  return amount > 0 ? [{ title, ref, type: 'fixed', value: hundredths(amount) }] : []
}

function discount(title: string, ref: string, amount: number): Fee[] {
  return fee(title, ref, amount).map((one) => ({ ...one, value: -one.value }))
}
