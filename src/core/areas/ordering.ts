import type { Panel } from '../../screen/panel.ts'
import type { OpenPanel } from '../state.ts'
import type { AboutInfo } from '../types.ts'

/** A dish of the menu, as the builder's services send it. */
export interface MenuItem {
  /** A number and its digits are the same item: compare with `isSameId`. */
  id: string | number
  /** May hold markup, and so may `description`. */
  name: string
  /** With the currency's decimals: "4.50". Without a number, as in "POA", the dish can't be ordered here. */
  price: string
  category: string
  subcategory?: string | null
  description?: string
  /** An address, or "null" for none. */
  image?: string
  featured?: unknown
  /** "1" when it can't be ordered now. */
  out_of_stock?: string
  /** "0" stands for every location. */
  location_id?: string | number
  options?: OptionList[]
  jsonOptions?: Record<string, OptionGroup> | null
}

export interface Choice {
  name: string
  price: string | number
}

/** Of these choices one is taken. */
export interface OptionList {
  label: string
  items: Choice[]
}

/** Of these choices several can be taken. */
export interface OptionGroup {
  choices: Choice[]
  /** "fixed": `fixedValue` is charged once, whatever is chosen; else the choices' own prices. */
  cost: string
  fixedValue?: string | number
  min?: string | number
  max?: string | number
}

/** What was chosen of an option list. */
export interface SelectedOption {
  /** The label of the list. */
  name: string
  price: string
  /** The name of the choice; empty when the choice was taken back. */
  content: string
}

/** One choice taken of an option group. */
export interface SelectedChoice {
  /** Its position in the group. */
  index: number
  data: Choice
}

/** One unit in the cart: three portions of a dish are three equal lines. */
export interface CartItem extends MenuItem {
  /** The price of the unit with its options. */
  ordered_price: string
  /** The customer's own words; after a reorder the chosen options stand in front of them (`lineNote`). */
  note: string
  arraySelectedOptions?: SelectedOption[]
  /** By the name of the group, in ascending order; groups without a choice are absent. */
  arraySelectedGroupOptions?: Record<string, SelectedChoice[]>
  /** How many lines are equal to this one, on the first of them. */
  quantity?: number
}

export type OrderType = 'Home Delivery' | 'Collection'

/** A reduction that the owner has set on the cart tab. */
export interface Offer {
  /** "percent" or "fixed". */
  type: string
  value: string | number
}

/** What the player's shared code knows of menu, cart and order times: variables, with their values before the start. */
export const orderingState = {
  json_MenuInfo: undefined as MenuItem[] | undefined,
  cart_title: undefined as string | undefined,
  menu_title: undefined as string | undefined,
  is_cart_more: undefined as number | undefined,
  is_menu_more: undefined as number | undefined,
  cart_is_in_app: false,
  menu_is_in_app: undefined as number | undefined,
  menu_panel: undefined as OpenPanel,
  cart_panel: undefined as OpenPanel,
  total_price: 0,
  addToLoyalty: false as boolean | number,
  /** The offer for a first order, and which offer applies. */
  firstOffer: false as Offer | false,
  appliedOffer: false as 'special_offer' | 'first_offer' | false,
  /** The time until which a login leads back to the cart. */
  returnToCartUntil: false as false | Date,
  str_order_type: undefined as OrderType | undefined,
  redeem_discount_value: 0,
  sub_menu_panel: {} as Record<string, Panel | undefined>,
  sub_category_menu_panel: undefined as OpenPanel,
}

/** Whether the phone lies on a table of the business: its guests order, and staff confirm. */
export function isForTables(about: AboutInfo | null | undefined): boolean {
  return String(about?.takeaway_mode) === '1'
}

/** What `ordering/` does for code that can't import it. */
export interface OrderingCalls {
  setOpeningTimes(details: unknown, holiday: unknown): void
  /** What was paid leaves the cart: all of it, when missing. */
  cart_pay_complete(paid?: readonly CartItem[]): void
  account_setLoyalty(balance: number): void
  /** The credit that the customer has earned with orders. */
  account_getLoyalty(): number
  /** Asks whether the next order shall be paid from the credit. */
  redeem(): void
  /** Puts the dishes of a past order, as the server gave it back, into the cart. */
  loadOrder(order: object): Promise<void>
  /** Delivery goes to another address: what it costs is not known any more. */
  forgetDeliveryArea(): void
  /** Something has changed that the cart's prices depend on. */
  updateShippingCost(): void
  /** Notes how the cart will be paid: the `ref` of a payment method. */
  setCart_payment_type(ref: string): void
  getTotaltoPay(orderType?: string): number
  /** Shows what the server says of an order that is paid: a picture and its HTML. */
  showThankPanel(icon: unknown, message: unknown): void
}
