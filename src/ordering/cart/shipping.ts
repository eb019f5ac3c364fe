import { state } from '../../core/state.ts'
import { readAmount } from '../../core/prices.ts'
import { cart } from './cart.ts'

/** What delivery costs now: as the owner has set it, or as the delivery area of the customer's address has it. */
export class ShippingCosts {
  cost: number | null = null
  cost_str = ''
  /** The value of the items from which delivery is free. */
  free_price: number | null = null
  free_price_str = ''

  constructor() {
    const { shipping_cost: cost, shipping_free_price: freePrice } = state.json_AboutInfo ?? {}
    const area = cart.deliveryArea
    this.cost = readAmount(area ? area.deliveryCost : cost) ?? null
    this.free_price = readAmount(area ? area.freeDeliveryOrderValue : freePrice) ?? null
    if (this.cost !== null) this.cost_str = area ? this.cost.toFixed(2) : String(cost)
    if (this.free_price !== null) this.free_price_str = area ? this.free_price.toFixed(2) : String(freePrice)
  }

  hasCost(): boolean {
    return Boolean(this.cost)
  }

  hasFreePrice(): boolean {
    return Boolean(this.free_price)
  }
}

/** Whether delivery costs anything. The shop follows the same costs. */
export const shipping = {
  ShippingCosts,

  shippingCostApplies(itemsValue: number, orderType?: string): boolean {
    const costs = new shipping.ShippingCosts()
    if (!costs.hasCost() || orderType === 'Collection') return false
    return !costs.hasFreePrice() || itemsValue < Number(costs.free_price)
  },

  hasShippingCost: (): boolean => !shipping.hasNoShippingCost(),
  hasNoShippingCost: (): boolean => !new shipping.ShippingCosts().hasCost(),
  hasNoShippingFreePrice: (): boolean => !new shipping.ShippingCosts().hasFreePrice(),
}
