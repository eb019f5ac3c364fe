import type { Panel } from '../../screen/panel.ts'
import type { ShopBasketRow } from '../../shop/types.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of the shop: variables, with their values before the start. */
export const shopState = {
  shopping_is_in_app: undefined as number | undefined,
  shopping_Departments_is_in_app: undefined as number | undefined,
  shopping_Brands_is_in_app: undefined as number | undefined,
  shopping_Offers_is_in_app: undefined as number | undefined,
  shopping_basket_is_in_app: undefined as boolean | undefined,
  /** The basket: one row for each unit, the oldest first. */
  json_ProductAdded_forShopping: [] as ShopBasketRow[],
  subMenuPanel_Departments: [] as Panel[],
  active_panel_Shopping: undefined as OpenPanel,
  group_panel_Shopping: undefined as OpenPanel,
  Panel_ProductDetails: undefined as OpenPanel,
}

/** What `shop/` does for code that can't import it. */
export interface ShopCalls {
  /** What was paid leaves the basket: all of it, when missing. */
  basket_purchaseCompleted(paid?: readonly ShopBasketRow[]): void
  /** The rows of the basket have changed: its badge, list and totals follow. */
  updateTotalPrice_Number_Basket(): void
}
