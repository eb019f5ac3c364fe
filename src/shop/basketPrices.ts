import { state } from '../core/state.ts'
import { inCents, readAmount } from '../core/prices.ts'
import { shipping } from '../ordering/index.ts'

/** What the basket costs. */
export const basketPrices = {
  /** In whole hundredths, so that all who compare it with the price for free shipping come to the same answer. */
  itemsValue(): number {
    const sum = state.json_ProductAdded_forShopping.reduce(
      (all, { Price }) => all + (readAmount(Price) ?? 0),
      0,
    )
    return inCents(sum)
  },

  basket_shippingCostApplies(itemsValue: number): boolean {
    // The cart's delivery area may have costs where the shop has none.
    if (shipping.hasNoShippingCost() || basketPrices.shippingCost() === 0) return false
    const freeFrom = readAmount(state.json_AboutInfo?.shipping_free_price)
    return !freeFrom || itemsValue < freeFrom
  },

  /** What shipping costs where it isn't free. */
  shippingCost: (): number => readAmount(state.json_AboutInfo?.shipping_cost) ?? 0,

  /** What is charged for shipping the basket as it is. */
  shippingFee(): number {
    return basketPrices.basket_shippingCostApplies(basketPrices.itemsValue())
      ? basketPrices.shippingCost()
      : 0
  },
}
