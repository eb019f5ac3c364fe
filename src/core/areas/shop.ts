import type { Panel } from '../../screen/panel.ts'
import type { OpenPanel } from '../state.ts'

/** Something that the customer chooses about a product, such as its size. */
export interface ShopOptionGroup {
  label: string
  items: { name: string; price: string | number }[]
  required?: unknown
  /** The position of the chosen item. */
  selected?: number
}

/** All that the shop service knows of a product, with the price of the row that led to it. */
export interface ShopProductDetail {
  SKU: string
  Title: string
  Price: string
  RRP?: string | undefined
  Quantity?: string | number | null | undefined
  Size?: string | null | undefined
  department_id?: string | number | null
  Images?: string[] | null
  ImageURL?: string | null
  /** A badge over the pictures. */
  OfferIconURL?: string | null
  ProductCode?: string | null
  LeadTime?: string | null
  /** The id of a YouTube video. */
  VideoURL?: string | null
  HtmlDescription?: string | null
  /** Empty: there is no limit. */
  StockLevel?: string | number | null
  options?: ShopOptionGroup[] | null
  note: string
}

/** One unit in the basket: the product as it was when it was added, with its price and its options as `note`. */
export type ShopBasketRow = ShopProductDetail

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
