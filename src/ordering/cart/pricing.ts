import { local } from '../../core/local.ts'
import { inCents, prices, readAmount, withPoint } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import type { Offer } from '../types.ts'
import { cart } from './cart.ts'
import { shipping, ShippingCosts } from './shipping.ts'

/** The one offer that applies to the cart. */
interface AppliedOffer {
  ref: 'special_offer' | 'first_offer'
  /** What it takes off: two decimals for a percentage, as the owner wrote it for a fixed amount. */
  value: string | number
  /** Follows its name: " (10%)", or nothing. */
  desc: string
}

interface Amounts {
  /** The items with their tax. */
  order: string
  total: string
}

/** An order part by part. All are whole cents, and with the items they add up to the total that the cart shows. */
export interface Charges {
  delivery: number
  tax: number
  tip: number
  /** What is taken off for collecting, for an offer, and from the customer's credit. */
  collection: number
  offer: number
  loyalty: number
}

/** What the cart costs. Nothing is kept: every amount follows from the cart and the settings of the business. */
export const pricing = {
  /** The sum of all lines. */
  itemsValue(): number {
    return inCents(cart.lines.reduce((sum, line) => sum + (readAmount(line.ordered_price) ?? 0), 0))
  },

  /** The better one of the cart's offer and that for a first order; of two equal ones the latter. */
  appliedOffer(): AppliedOffer | undefined {
    const special = offered('special_offer', cart.specialOffer)
    const first = pricing.canUseFirstOffer() ? offered('first_offer', state.firstOffer) : undefined
    return special && (!first || Number(special.value) > Number(first.value)) ? special : first
  },

  canUseFirstOffer(): boolean {
    return local.getItem('first_offer_redeemed') === null && local.getItem('prev_orders') === null
  },

  offerAmount(): number {
    return inCents(readAmount(pricing.appliedOffer()?.value) ?? 0)
  },

  /** What the sales tax is taken from: never below 0, whatever an offer or redeemed loyalty take off. */
  calculatePriceBeforeSalesTax(): number {
    return Math.max(0, pricing.itemsValue() - pricing.offerAmount() - state.redeem_discount_value)
  },

  getTaxFeePercentValue(): number {
    return readAmount(state.json_AboutInfo?.tax_fee) ?? 0
  },

  calculateSalesTaxFee(): number {
    return (pricing.calculatePriceBeforeSalesTax() * pricing.getTaxFeePercentValue()) / 100
  },

  /** The percentage off collected orders: of a text only the whole number before its "%". */
  getCollectionDiscountInt(): number {
    const discount = state.json_AboutInfo?.collection_discount
    if (typeof discount === 'number') return discount
    return parseInt(String(discount), 10) || 0
  },

  collectionDiscountApplies(orderType?: string): boolean {
    return orderType === 'Collection' && pricing.getCollectionDiscountInt() > 0
  },

  /** By how much an order is cheaper when it is collected. */
  collectionDiscount(): number {
    const { order, total } = pricing.getDiscounts('Collection')
    return inCents(Number(order) - Number(total))
  },

  /** The amounts of an order that is delivered. */
  getCosts(orderType?: string): Amounts & { shipping: string } {
    const value = pricing.itemsValue()
    const order = value + pricing.calculateSalesTaxFee()
    const { cost, cost_str: fee } = new ShippingCosts()
    const isCharged = shipping.shippingCostApplies(value, orderType)
    return {
      order: writtenAmount(order),
      shipping: isCharged ? prices.formatPriceWithSymbol(fee) : 'Free',
      total: writtenAmount(order + (isCharged ? Number(cost) : 0)),
    }
  },

  /** The amounts of an order that is collected. */
  getDiscounts(orderType?: string): Amounts & { collection: string } {
    const order = pricing.itemsValue() + pricing.calculateSalesTaxFee()
    const rate = pricing.collectionDiscountApplies(orderType) ? pricing.getCollectionDiscountInt() : 0
    const discount = (pricing.itemsValue() / 100) * rate
    return {
      order: writtenAmount(order),
      collection: discount ? prices.formatPriceWithSymbol(discount) : 'No discount',
      total: writtenAmount(order - discount),
    }
  },

  getTotaltoPay(orderType?: string, excludeLoyalty = false): number {
    const { total } = amountsOf(orderType)
    const loyalty = excludeLoyalty ? 0 : inCents(state.redeem_discount_value)
    const due = inCents(Number(total) - loyalty - pricing.offerAmount())
    // An order that costs nothing takes no tip.
    return due < 0.01 ? 0 : inCents(due + pricing.tip())
  },

  /** The order as the services that are paid through get it. */
  charges(): Charges {
    const { order, total } = amountsOf(cart.orderType)
    const added = inCents(Number(total) - Number(order))
    return {
      delivery: Math.max(0, added),
      tax: inCents(Number(order) - pricing.itemsValue()),
      tip: pricing.tip(),
      collection: Math.max(0, -added),
      offer: pricing.offerAmount(),
      loyalty: inCents(state.redeem_discount_value),
    }
  },

  /** What a way of paying adds to the order: a percentage of all the rest. */
  serviceCharge(percentage: unknown): number {
    const rate = Math.max(0, readAmount(percentage) ?? 0)
    return inCents((pricing.getTotaltoPay(cart.orderType) * rate) / 100)
  },

  /** The cart without delivery, collection and tip. */
  getCartSubTotal(): number {
    const due = pricing.calculatePriceBeforeSalesTax() + pricing.calculateSalesTaxFee()
    return due < 0.01 ? 0 : due
  },

  /** 1 when customers may give a tip. */
  takesTips(): unknown {
    const allowed = state.json_AboutInfo?.allow_tips
    return allowed && Number(allowed) !== 0 ? allowed : 0
  },

  /** 0 where tips are not allowed. */
  tip(): number {
    return pricing.takesTips() ? Math.max(0, inCents(readAmount(cart.tip) ?? 0)) : 0
  },

  /** The part of the redeemed loyalty that this cart can use up. */
  usedLoyalty(): number {
    const loyalty = state.redeem_discount_value
    return loyalty <= Number(pricing.getCosts().total) ? loyalty : pricing.getTotaltoPay(undefined, true)
  },
}

/** Rounded first: a currency without decimals would lose what is behind the point. */
function writtenAmount(amount: number): string {
  return prices.add_point_value(inCents(amount))
}

function amountsOf(orderType: string | undefined): Amounts {
  return orderType === 'Home Delivery' ? pricing.getCosts(orderType) : pricing.getDiscounts(orderType)
}

/** An offer with its amount for this cart; undefined when it takes nothing off. */
function offered(ref: AppliedOffer['ref'], offer: Offer | false): AppliedOffer | undefined {
  if (!offer) return undefined
  const { type, value } = offer
  const isPercentage = type === 'percent'
  const rate = readAmount(value) ?? 0
  const fixed = typeof value === 'string' ? withPoint(value) : value
  const amount = isPercentage ? inCents((pricing.itemsValue() * rate) / 100).toFixed(2) : fixed
  if (!((readAmount(amount) ?? 0) > 0 && (isPercentage || type === 'fixed'))) return undefined
  return { ref, value: amount, desc: isPercentage ? ` (${String(value).replace('%', '')}%)` : '' }
}
