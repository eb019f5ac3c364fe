import { local } from '../../core/local.ts'
import { prices } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import type { Offer } from '../types.ts'
import { inCents, readAmount } from './amounts.ts'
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

/** What the cart costs. Nothing is kept: every amount follows from the cart and the settings of the business. */
export const pricing = {
  /** The sum of all lines. */
  itemsValue(): number {
    return inCents(cart.lines.reduce((sum, line) => sum + (readAmount(line.ordered_price) ?? 0), 0))
  },

  /** The better one of the cart's offer and that for a first order; of two equal ones the latter. */
  appliedOffer(): AppliedOffer | undefined {
    const special = offered('special_offer', cart.specialOffer)
    const first = pricing._cart_canRedeemFirstOrderOffer()
      ? offered('first_offer', state.__first_offer)
      : undefined
    return special && (!first || Number(special.value) > Number(first.value)) ? special : first
  },

  _cart_canRedeemFirstOrderOffer(): boolean {
    return local.getItem('first_offer_redeemed') === null && local.getItem('prev_orders') === null
  },

  /** What the sales tax is taken from: never below 0 through redeemed loyalty. */
  calculatePriceBeforeSalesTax(): number {
    const value = pricing.itemsValue() - Number(pricing.appliedOffer()?.value ?? 0)
    return value > 0 ? value - Math.min(value, state.redeem_discount_value) : value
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
    return orderType === 'Collection' && pricing.getCollectionDiscountInt() !== 0
  },

  collectionDiscount(): number {
    return (pricing.itemsValue() / 100) * pricing.getCollectionDiscountInt()
  },

  /** The amounts of an order that is delivered. */
  getCosts(orderType?: string): Amounts & { shipping: string } {
    const value = pricing.itemsValue()
    const order = value + pricing.calculateSalesTaxFee()
    const { cost, cost_str: fee } = new ShippingCosts()
    const isCharged = shipping.shippingCostApplies(value, orderType)
    return {
      order: prices.add_point_value(order),
      shipping: isCharged ? prices.formatPriceWithSymbol(fee) : 'Free',
      total: prices.add_point_value(order + (isCharged ? Number(cost) : 0)),
    }
  },

  /** The amounts of an order that is collected. */
  getDiscounts(orderType?: string): Amounts & { collection: string } {
    const order = pricing.itemsValue() + pricing.calculateSalesTaxFee()
    const discount = pricing.collectionDiscountApplies(orderType) ? pricing.collectionDiscount() : 0
    return {
      order: prices.add_point_value(order),
      collection: discount ? prices.formatPriceWithSymbol(discount) : 'No discount',
      total: prices.add_point_value(order - discount),
    }
  },

  getTotaltoPay(orderType?: string, excludeLoyalty = false): number {
    const isDelivered = orderType === 'Home Delivery'
    const { total } = isDelivered ? pricing.getCosts(orderType) : pricing.getDiscounts(orderType)
    const loyalty = excludeLoyalty ? 0 : state.redeem_discount_value
    const due = inCents(Number(total) - loyalty) - Number(pricing.appliedOffer()?.value ?? 0)
    // An order that costs nothing takes no tip.
    return due < 0.01 ? 0 : due + pricing.tip()
  },

  /** The cart without delivery, collection and tip. */
  getCartSubTotal(): number {
    const due = pricing.calculatePriceBeforeSalesTax() + pricing.calculateSalesTaxFee()
    return due < 0.01 ? 0 : due
  },

  /** 1 when customers may give a tip. */
  __cart_getAllowTips(): unknown {
    const allowed = state.json_AboutInfo?.allow_tips
    return allowed && Number(allowed) !== 0 ? allowed : 0
  },

  /** 0 where tips are not allowed. */
  tip(): number {
    return pricing.__cart_getAllowTips() ? Math.max(0, readAmount(cart.tip) ?? 0) : 0
  },

  /** The part of the redeemed loyalty that this cart can use up. */
  usedLoyalty(): number {
    const loyalty = state.redeem_discount_value
    return loyalty <= Number(pricing.getCosts().total) ? loyalty : pricing.getTotaltoPay(undefined, true)
  },
}

/** An offer with its amount for this cart; undefined when it takes nothing off. */
function offered(ref: AppliedOffer['ref'], offer: Offer | false): AppliedOffer | undefined {
  if (!offer) return undefined
  const { type, value } = offer
  const isPercentage = type === 'percent'
  const amount = isPercentage ? inCents((pricing.itemsValue() * Number(value)) / 100).toFixed(2) : value
  if (!(Number(amount) > 0 && (isPercentage || type === 'fixed'))) return undefined
  return { ref, value: amount, desc: isPercentage ? ` (${value}%)` : '' }
}
