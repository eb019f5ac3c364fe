import { userAddresses, UserAddresses } from '../../addresses/index.ts'
import { local } from '../../core/local.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { dates } from '../../ui/dates.ts'
import { inCents, readAmount } from '../cart/amounts.ts'
import { cart } from '../cart/cart.ts'
import { lineIdentity } from '../cart/lineIdentity.ts'
import { pricing } from '../cart/pricing.ts'
import { shipping, ShippingCosts } from '../cart/shipping.ts'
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
      fulfilmentNote: tableNumber,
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
  const note = [lineIdentity.formatOptions(line), ownNote].filter(Boolean).join('; ')
  return { id, category, name, ordered_price, note }
}

function clientInfo(payment_method: string | null) {
  const { name, phone, email } = customer.contact()
  const address = userAddresses.getPrimaryDeliveryAddress()
  return {
    name,
    phone,
    device_uuid: state.device_uuid,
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

/** The charges one after another, each taken from what is payable after the one before. */
function amounts(method: string | null) {
  const about = state.json_AboutInfo ?? {}
  const value = pricing.itemsValue()
  const discount = cart.orderType === 'Collection' ? (readAmount(about.collection_discount) ?? 0) : 0
  const collectionDiscount = ((discount / 100) * value).toFixed(2)
  const total = discount > 0 ? (value - Number(collectionDiscount)).toFixed(2) : value
  let payable = Number(total)

  const isDeliveryCharged = shipping.shippingCostApplies(payable, cart.orderType)
  const { cost, cost_str: fee } = new ShippingCosts()
  if (isDeliveryCharged) payable += Number(cost)

  const offer = pricing.appliedOffer()
  payable -= Number(offer?.value ?? 0)

  const loyalty = payable > 0 ? Math.min(payable, state.redeem_discount_value) : 0
  payable -= loyalty
  const afterLoyalty = inCents(payable)

  const fees = [
    { title: 'Sales Tax', ref: 'sales_tax', type: 'fixed', value: pricing.calculateSalesTaxFee() },
    { title: 'Tips', ref: 'tips', type: 'fixed', value: pricing.tip() },
  ].filter((one) => one.value > 0)
  for (const one of fees) payable += one.value
  payable = inCents(payable)

  const isPaypal = method === 'paypal' || method === 'paypal_card'
  const gateway = method === 'gateway' && paymentMethods.getAccountPaymentGateway()
  const paypalFee = percentageOf(payable, isPaypal && about.paypal_fee)
  const transactionFee = percentageOf(payable, gateway && gateway.transaction_fee)

  return {
    total_price: total,
    ...(discount > 0 && { collection_discount: collectionDiscount }),
    ...(isDeliveryCharged && { delivery_price: fee }),
    ...(offer && { discounts: [{ type: offer.ref, value: offer.value }] }),
    ...(loyalty > 0 && { redeem_info: { total_price: afterLoyalty, discount: inCents(loyalty) } }),
    fees,
    ...(paypalFee && { paypal_fee: paypalFee }),
    ...(transactionFee && { transaction_fee: transactionFee }),
  }
}

/** As text with two decimals; undefined without a percentage above 0. */
function percentageOf(amount: number, percentage: unknown): string | undefined {
  const rate = readAmount(percentage) ?? 0
  return rate > 0 ? ((amount / 100) * rate).toFixed(2) : undefined
}
