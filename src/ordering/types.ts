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

/** A category of the menu, with those inside it; null when its first item stands in none. */
export interface MenuCategory {
  category: string
  cls: string
  subcategory: { subcategory: string | null | undefined; cls: string }[] | null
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

/** The dish whose page is open, or was open last, with what has been chosen there. */
export interface ViewedItem extends Omit<CartItem, 'ordered_price'> {
  /** The price of a unit with its options, once it is put into the cart; null or 0 for a dish without any. */
  ordered_price: string | number | null
}

export type FulfilmentType = 'delivery' | 'collection' | 'tableservice'

export type OrderType = 'Home Delivery' | 'Collection'

/** A reduction that the owner has set on the cart tab. */
export interface Offer {
  /** "percent" or "fixed". */
  type: string
  value: string | number
}

/** The part of the town that a delivery address lies in. */
export interface DeliveryArea {
  deliveryCost: number
  /** The value of the items from which delivery is free. */
  freeDeliveryOrderValue?: number | null
}

/** A time in which an order can be served. What else the server says of it goes back with the order. */
export interface Timeslot {
  startTime: string
  endTime: string
  isUnavailable?: boolean
  [more: string]: unknown
}

export function isSameId(one: unknown, other: unknown): boolean {
  return String(one) === String(other)
}
