import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { inCents, prices, readAmount } from '../../core/prices.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { localTime } from '../../ui/localTime.ts'

/** Something that the user has ordered, booked or sent, as the server remembers it. */
export interface ActionRecord {
  action_id: string | number
  /** "takeaway", "shoporder", "form" or another kind. */
  action_type?: string
  /** "booking" marks the form of an event. */
  action_subtype?: string
  /** "2026-03-05 14:30:00", on the server's clock. */
  action_datetime?: string
  /** JSON: an order as it was sent, what a form held, ... */
  action_blob?: string
  order_status?: string
  order_status_is_warning?: unknown
  /** The form's tab. */
  tab_name?: string
}

/** What a row of the history shows. */
interface PastAction {
  /** The class that gives the row its icon. */
  kind: string
  title: string
  date: string
  status?: string | undefined
  isWarning: boolean
  /** The order, when it can be placed again. */
  order?: Record<string, unknown> | undefined
  /** What its details are called. */
  detailsTitle: string
}

const text = localiseText.from('tab-account-history|title', { case: 'title' })

/** Published for patches. */
export const pastActions = {
  capitalizeFirstLetter(text = ''): string {
    return text.charAt(0).toUpperCase() + text.slice(1)
  },
}

export function describeAction(record: ActionRecord): PastAction {
  const { action_datetime: date, order_status: status } = record
  const usual = { date: date ? localTime.getTimeByCountry(date, 'DD/MM/YYYY HH:mm') : '', isWarning: false }
  switch (record.action_type) {
    case 'takeaway': {
      const order = readJson(record.action_blob)
      const known = isRecord(order) ? order : undefined
      return {
        ...usual,
        kind: 'action_type_food_order',
        title: joined(text('takeaway order'), known && priceOf(known)),
        status: status && pastActions.capitalizeFirstLetter(String(status)),
        isWarning: record.order_status_is_warning === true,
        order: known,
        detailsTitle: 'Takeaway',
      }
    }
    case 'shoporder':
      return {
        ...usual,
        kind: 'action_type_shop_order',
        title: text('shop order'),
        detailsTitle: 'Shop Order',
      }
    case 'form': {
      const isBooking = record.action_subtype === 'booking'
      return {
        ...usual,
        kind: isBooking ? 'action_type_booking' : 'action_type_form',
        title: isBooking ? text('booking') : joined(text('form'), record.tab_name),
        detailsTitle: 'Form',
      }
    }
    default:
      return { ...usual, kind: 'action_type_unknown', title: '', detailsTitle: 'Shop Order' }
  }
}

function joined(title: string, more: string | undefined): string {
  return more ? `${title} - ${more}` : title
}

/** What the customer has paid; empty for an order whose amounts can't be read. */
function priceOf(order: Record<string, unknown>): string {
  const {
    total_price: items,
    delivery_price,
    paypal_fee,
    transaction_fee,
    fees,
    discounts,
    redeem_info,
  } = order
  const loyalty = isRecord(redeem_info) ? redeem_info.discount : 0
  const added = sum([items, delivery_price, paypal_fee, transaction_fee, ...valuesOf(fees)])
  // An offer may be worth more than what was ordered.
  const total = Math.max(0, inCents(added - sum([loyalty, ...valuesOf(discounts)])))
  return Number.isFinite(total) ? prices.formatPriceWithSymbol(total) : ''
}

function valuesOf(charges: unknown): unknown[] {
  return Array.isArray(charges) ? charges.map((one: { value?: unknown } | null) => one?.value) : []
}

function sum(amounts: readonly unknown[]): number {
  return amounts.reduce((total: number, amount) => total + (readAmount(amount ?? 0) ?? NaN), 0)
}
