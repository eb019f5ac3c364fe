import type { CartItem, MenuItem } from '../core/areas/ordering.ts'

export type {
  CartItem,
  Choice,
  MenuItem,
  Offer,
  OptionGroup,
  OptionList,
  OrderType,
  SelectedChoice,
  SelectedOption,
} from '../core/areas/ordering.ts'

/** A category of the menu, with those inside it; null when its first item stands in none. */
export interface MenuCategory {
  category: string
  cls: string
  subcategory: { subcategory: string | null | undefined; cls: string }[] | null
}

/** The dish whose page is open, or was open last, with what has been chosen there. */
export interface ViewedItem extends Omit<CartItem, 'ordered_price'> {
  /** The price of a unit with its options, once it is put into the cart; null or 0 for a dish without any. */
  ordered_price: string | number | null
}

export type FulfilmentType = 'delivery' | 'collection' | 'tableservice'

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

/** Whether a location has a dish; in a menu without locations each is there. */
export function isServedAt({ location_id: own }: Pick<MenuItem, 'location_id'>, location?: string): boolean {
  return location === undefined || ['0', String(location)].includes(String(own || '0'))
}
