import { userAddresses, UserAddresses } from '../../addresses/index.ts'
import { deviceId } from '../../core/device.ts'
import { local } from '../../core/local.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { inCents, withPoint } from '../../core/prices.ts'
import { dates } from '../../ui/dates.ts'
import { cart } from '../cart/cart.ts'
import { lineIdentity } from '../cart/lineIdentity.ts'
import { lineNote } from '../cart/lineNote.ts'
import { pricing } from '../cart/pricing.ts'
import { ShippingCosts } from '../cart/shipping.ts'
import { internalMode } from '../staff/internalMode.ts'
import type { CartItem } from '../types.ts'
import { customer } from './customer.ts'
import { paymentMethods } from './paymentMethods.ts'

/** The one record of an order that the server keeps. */
export const orderDocument = {
  /** The order as JSON text; 0 when it lacks the customer's contact data. */
  createOrderInfo(): string | 0 {
    const isInternal = internalMode.isInternalMode()
    if (!isInternal && !customer.isComplete()) return 0
    const { fulfilment, tableNumber, timeslot, isForTable, note } = cart
    const method = isInternal ? null : paymentMethod()
    return JSON.stringify({
      items: [...deliveryMark(), ...cart.lines.map(orderLine)],
      client_info: isInternal ? {} : clientInfo(method),
      internal_info: isInternal ? internalInfo() : {},
      delivery_type: cart.orderType,
      delivery_time: cart.deliveryTime,
      fulfilmentType: fulfilment,
      fulfilmentNote: fulfilment === 'tableservice' ? tableNumber : null,
      orderForTime: (timeslot !== 'asap' && timeslot?.startTime) || null,
      timeslot,
      appcode: settings.appcode,
      ...amounts(method),
      user_timezone: dates.phoneZone(),
      note: isForTable ? `${note}\r\n TABLE SERVICE: ${tableNumber} ` : note,
    })
  },
}

/** Says that the order is delivered for a fee, also when this one is free. */
function deliveryMark() {
  const isCharged = new ShippingCosts().hasCost() && cart.orderType !== 'Collection'
  return isCharged ? [{ id: 'shipping', note: '' }] : []
}

function orderLine(line: CartItem) {
  const { id, category, name, ordered_price, note: ownNote } = line
  // A dish from the menu keeps its options apart, one that was ordered again has them in its note.
  const options = lineIdentity.formatOptions(line) || lineNote.optionsPart(ownNote)
  const note = lineNote.join(options, lineNote.ownWords(ownNote))
  return { id, category, name, ordered_price, note }
}

function clientInfo(payment_method: string | null) {
  const { name, phone, email } = customer.contact()
  const address = userAddresses.getPrimaryDeliveryAddress()
  return {
    name,
    phone,
    device_uuid: deviceId(),
    device_id: state.device_token,
    payment_method,
    email,
    postcode: address?.postal_code ?? null,
    location_name: local.getItem('takeaway_location'),
    address: userAddresses.getPrimaryAddressString({ fields: UserAddresses.FIELDS_ADDRESS_NO_POSTCODE }),
    addressData: userAddresses.formatToClientInfo(address),
  }
}

function internalInfo() {
  const { tableNumber, notes } = internalMode.storageFields
  return { table: local.getItem(tableNumber), notes: local.getItem(notes) }
}

/** The `ref` of the chosen method. Older versions have stored another spelling. */
function paymentMethod(): string | null {
  if (local.getItem('current_cash_mode') === 'Gateway') local.keep('current_cash_mode', 'gateway')
  return local.getItem('current_cash_mode')
}

/** The charges, which together make what the cart shows. */
function amounts(method: string | null) {
  const about = state.json_AboutInfo ?? {}
  const value = pricing.itemsValue()
  const { collection, delivery, loyalty: redeemed, tax, tip } = pricing.charges()
  const offer = pricing.appliedOffer()
  const payable = inCents(value - collection + delivery - pricing.offerAmount())
  // After a collection discount the credit can reach into the tax.
  const loyalty = Math.max(0, Math.min(inCents(payable + tax), redeemed))
  const fees = [
    { title: 'Sales Tax', ref: 'sales_tax', type: 'fixed', value: pricing.calculateSalesTaxFee() },
    { title: 'Tips', ref: 'tips', type: 'fixed', value: tip },
  ].filter((one) => one.value > 0)

  const isPaypal = method === 'paypal' || method === 'paypal_card'
  const gateway = method === 'gateway' && paymentMethods.getAccountPaymentGateway()
  const paypalFee = pricing.serviceCharge(isPaypal && about.paypal_fee)
  const transactionFee = pricing.serviceCharge(gateway && gateway.transaction_fee)

  return {
    total_price: collection > 0 ? (value - collection).toFixed(2) : value,
    ...(collection > 0 && { collection_discount: collection.toFixed(2) }),
    ...(delivery > 0 && { delivery_price: withPoint(new ShippingCosts().cost_str) }),
    ...(offer && { discounts: [{ type: offer.ref, value: offer.value }] }),
    ...(loyalty > 0 && {
      redeem_info: { total_price: Math.max(0, inCents(payable - loyalty)), discount: loyalty },
    }),
    fees,
    ...(paypalFee > 0 && { paypal_fee: paypalFee.toFixed(2) }),
    ...(transactionFee > 0 && { transaction_fee: transactionFee.toFixed(2) }),
  }
}
