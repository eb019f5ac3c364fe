import { isRecord } from '../../core/isRecord.ts'
import { own } from '../../core/own.ts'
import { prices, readNumber } from '../../core/prices.ts'
import { objectTools } from '../../core/tools/object.ts'
import { stringTools } from '../../core/tools/string.ts'
import type { FormValues } from '../types.ts'
import { kindOf, type KindOfCharge } from './chargeBasis.ts'
import { hiddenTotal, label, quantity, total, type Formula, type Range } from './chargeFields.ts'
import type { DisplayTemplateItem } from './displayTemplates.ts'

/** What a hotel's record costs, with prices for adults and children. */
export interface HotelChargeBasis {
  chargeBasis: KindOfCharge
  adult?: Limits
  children?: Limits
  /** Of the quantity, by the kind of charge. */
  items?: Limits
  room?: Limits
  nights?: Limits
  people?: Limits
}

/** Each is a number, or says where it is: a value, a field of the form, or a path into the record. */
interface Limits {
  min?: Limit
  max?: Limit
}
type Limit = number | { type: string; value: unknown }

/** `values` are those of the form that the record is picked for. */
export function hotelChargeItems(
  basis: HotelChargeBasis,
  record: unknown,
  values: FormValues,
): DisplayTemplateItem[] {
  const range = (limits: Limits = {}): Range => ({
    min: resolveLimit(limits.min, record, values),
    max: resolveLimit(limits.max, record, values),
  })
  const kind = kindOf(basis.chargeBasis, record)
  const [adults, children] = [range(basis.adult), range(basis.children)]
  const quantities: Record<string, Range> = {
    per_item: range(basis.items),
    per_room: range(basis.room),
    per_night: range(basis.nights),
    per_person: { min: range(basis.people).min, max: adults.max + children.max },
  }
  const charge: Charge = {
    currency: currencyOf(record),
    unit: kind?.replace('_', ' ') ?? '',
    isPerPerson: kind === 'per_person',
    quantity: own(quantities, kind ?? ''),
    adults,
    children,
    prices: {
      adultPrice: numberIn(record, 'adultPrice'),
      childPrice: numberIn(record, 'childPrice'),
      adultTax: numberIn(record, 'adultTax'),
      childTax: numberIn(record, 'childTax'),
    },
  }
  const { adultPrice, childPrice } = charge.prices
  if (adultPrice && childPrice && adults.max > 0 && children.max > 0) return itemsForBoth(charge)
  const isForChildren = !adultPrice && children.max > 0 && (childPrice || !(adults.max > 0))
  return isForChildren ? itemsForOne(charge, 'child') : itemsForOne(charge, 'adult')
}

interface Charge {
  /** As HTML. */
  currency: string
  /** What the price is for: "per night". */
  unit: string
  isPerPerson: boolean
  /** Undefined for a kind of charge that nobody knows. */
  quantity: Range | undefined
  adults: Range
  children: Range
  prices: Record<'adultPrice' | 'childPrice' | 'adultTax' | 'childTax', number>
}

/** Adults and children each have a price, and are counted apart. */
function itemsForBoth(charge: Charge): DisplayTemplateItem[] {
  const { currency, unit, isPerPerson, adults, children, prices } = charge
  const constants = Object.entries(prices).map(([name, price]) =>
    hiddenTotal(name, [name, { [name]: price }]),
  )
  if (!charge.quantity) return constants
  const cost = { AdultPrice: prices.adultPrice, ChildPrice: prices.childPrice }
  const tax = { AdultPrice: prices.adultTax, ChildPrice: prices.childTax }
  const adultLabel = label(`Adult  ${currency}${prices.adultPrice} ${unit}`)
  const childLabel = label(`Child  ${currency}${prices.childPrice} ${unit}`)
  if (isPerPerson) {
    const sum = '(AdultPrice * numAdults) + (ChildPrice * numChildren)'
    return [
      adultLabel,
      quantity('numAdults', 'Adults', adults),
      childLabel,
      quantity('numChildren', 'Children', children),
      total(currency, [sum, cost]),
      hiddenTotal('totalPrice', [sum, cost]),
      hiddenTotal('Quantity', ['numAdults + numChildren']),
      hiddenTotal('totalTax', [sum, tax]),
      ...constants,
    ]
  }
  const adultCount = 'QuantityAdult * numAdultsQuantity'
  const childCount = 'QuantityChild * numChildrenQuantity'
  const sum = `(AdultPrice * ${adultCount}) + (ChildPrice * ${childCount})`
  return [
    adultLabel,
    quantity('QuantityAdult', 'Quantity', charge.quantity),
    quantity('numAdultsQuantity', 'Adults', adults),
    childLabel,
    quantity('QuantityChild', 'Quantity', charge.quantity),
    quantity('numChildrenQuantity', 'Children', children),
    total(currency, [sum, cost]),
    hiddenTotal('totalPrice', [sum, cost]),
    hiddenTotal('Quantity', [`(${adultCount}) + (${childCount})`]),
    hiddenTotal('totalTax', [sum, tax]),
    hiddenTotal('numAdults', [adultCount]),
    hiddenTotal('numChildren', [childCount]),
    ...constants,
  ]
}

/** Only one of them has a price, or may come. */
function itemsForOne(charge: Charge, who: 'adult' | 'child'): DisplayTemplateItem[] {
  const { currency, unit, prices } = charge
  const count = who === 'adult' ? 'numAdults' : 'numChildren'
  const [price, tax] = [prices[`${who}Price`], prices[`${who}Tax`]]
  const constants = [
    hiddenTotal(`${who}Price`, ['Cost', { Cost: price }]),
    hiddenTotal(`${who}Tax`, ['Cost', { Cost: tax }]),
  ]
  if (!charge.quantity) return constants
  const sum: Formula = ['Cost * Quantity', { Cost: price, Quantity: count }]
  return [
    label(`${currency}${price} ${unit}`),
    quantity(count, 'Quantity', charge.quantity),
    total(currency, sum),
    hiddenTotal('totalPrice', sum),
    hiddenTotal('Quantity', ['Quantity', { Quantity: count }]),
    hiddenTotal('totalTax', ['Quantity*Cost', { Cost: tax, Quantity: count }]),
    ...constants,
  ]
}

/** What a path leads to may be missing, or say that there is no limit. */
const noLimit = 50

function resolveLimit(limit: Limit | undefined, record: unknown, values: FormValues): number {
  if (!isRecord(limit)) return Math.trunc(Number(limit ?? 1))
  const { type, value } = limit
  if (type === 'fixed') return Math.trunc(Number(value))
  if (type === 'field') return Math.trunc(Number(values[String(value)]))
  const found = objectTools.evalPath(record, value, true)
  return found === false || found === null ? noLimit : Math.trunc(Number(found)) || 0
}

function numberIn(record: unknown, name: string): number {
  return readNumber(objectTools.getProperty(record, name)) ?? 0
}

function currencyOf(record: unknown): string {
  const code = String(objectTools.getProperty(record, 'currencyCode') ?? '')
  return prices.getCurrencySymbolFromCode(code) || stringTools.escapeHtml(code)
}
