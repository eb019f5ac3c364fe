import type { Panel } from '../../screen/panel.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of the shop: variables, with their values before the start. */
export const shopState = {
  shopping_is_in_app: undefined as number | undefined,
  shopping_Departments_is_in_app: undefined as number | undefined,
  shopping_Brands_is_in_app: undefined as number | undefined,
  shopping_Offers_is_in_app: undefined as number | undefined,
  shopping_basket_is_in_app: undefined as boolean | undefined,
  json_DepartmentsData: undefined as unknown,
  json_BrandsData: undefined as unknown,
  json_OffersData: undefined as unknown,
  json_ProductsData: undefined as unknown,
  json_ProductAdded_forShopping: [] as unknown[],
  subMenuPanel_Departments: [] as Panel[],
  listMenuPanel_Products: undefined as unknown,
  Panel_ProductDetails: undefined as OpenPanel,
  active_panel_Shopping: undefined as OpenPanel,
  group_panel_Shopping: undefined as OpenPanel,
  list_products_basket: undefined as unknown,
  number_AddedItems_Shopping: 0,
  global_shopBasketBtns: false as unknown,
}

/** What `shop/` does for code that can't import it. */
export interface ShopCalls {
  basket_purchaseCompleted(): void
}
