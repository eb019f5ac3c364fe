import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { Observable } from '../../screen/events.ts'
import type {
  CartItem,
  DeliveryArea,
  FulfilmentType,
  Offer,
  OrderType,
  Timeslot,
  ViewedItem,
} from '../types.ts'

/**
 * The order that is being put together. Its variables in `state` are for other areas.
 *
 *     cart.events.on('change', () => showMarks())
 *     cart.changed()      // after a change that `cartLines` has not made
 */
export const cart = {
  /** *change*: its lines, its prices or what the order needs besides are different now. */
  events: new Observable(),

  /** One for each unit, equal ones side by side. Change them through `cartLines`. */
  lines: [] as CartItem[],

  viewedItem: {
    arraySelectedOptions: [],
    options: [],
    ordered_price: 0,
    subcategory: null,
    category: '',
    description: '',
    featured: '',
    id: '',
    image: '',
    name: '',
    note: '',
    price: '',
  } as ViewedItem,

  /** What the pricing and the order go by; table service counts as collection. */
  get orderType(): OrderType | undefined {
    return state.str_order_type
  },
  set orderType(type: OrderType | undefined) {
    state.str_order_type = type
  },

  /** What the customer has chosen, kept for the next order. */
  fulfilment: null as FulfilmentType | null,
  tableNumber: null as string | null,
  isForTable: false,
  timeslot: null as Timeslot | 'asap' | null,

  /** "asap", or a time on the clock of the business, as the order names it. */
  deliveryTime: 'asap',

  /** For the whole order. */
  note: '',
  tip: 0 as number | string,

  specialOffer: false as Offer | false,
  deliveryArea: null as DeliveryArea | null,
  /** The `ref` of the chosen payment method. */
  paymentType: false as string | false,

  /** Takes back what an earlier run has stored. */
  restore(): void {
    cart.fulfilment = local.getItem('takeaway_selectedFulfilmentType') as FulfilmentType | null
    cart.takeNoteAndTip()
  },

  /** They go with an order, whichever window has made it. */
  takeNoteAndTip(): void {
    cart.note = local.getItem('takeaway_OrderNote') ?? ''
    cart.tip = local.getItem('takeaway_OrderTips') ?? 0
  },

  changed(): void {
    cart.events.fire('change')
  },
}
