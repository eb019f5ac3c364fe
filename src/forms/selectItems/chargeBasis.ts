import { own } from '../../core/own.ts'
import { objectTools } from '../../core/tools/object.ts'
import { stringTools } from '../../core/tools/string.ts'
import { prices, readNumber } from '../../core/prices.ts'
import { quantity, total } from './chargeFields.ts'
import type { DisplayTemplateItem } from './displayTemplates.ts'

/** What a record costs: the `value` of a template's entry of the type "chargeBasis". */
export interface ChargeBasis {
  chargeBasis: KindOfCharge
  /** Numbers and symbols themselves, or paths to them in the record. */
  charge: { total: number | string; currency: string }
  min?: number | string
  max?: number | string
  /** Names of the selects. */
  Quantity?: string
  Nights?: string
  People?: string
}

/** The record has a word at the path; what that word means follows: "per_item", "per_night", "per_person" or "per_room". */
export type KindOfCharge = { path: string } & Record<string, string>

export function kindOf({ path, ...kinds }: KindOfCharge, record: unknown): string | undefined {
  return own(kinds, String(objectTools.evalPath(record, path, true)))
}

export function chargeItems(basis: ChargeBasis, record: unknown): DisplayTemplateItem[] {
  const { charge, Quantity = 'Quantity', Nights = 'Nights', People = 'People' } = basis
  const range = { min: limit(basis.min, record, 1, 0), max: limit(basis.max, record, 10, 10) }
  const price = given(charge.total, record)
  // A record without a price is free; one with a word in its place, such as "POA", has no total.
  const Cost = readNumber(price) ?? Number(price)
  const select = (name: string) => quantity(name, name, range)
  const sum = (formula: string) =>
    total(currencyOf(charge.currency, record), [formula, { Cost, Quantity, Nights, People }])
  switch (kindOf(basis.chargeBasis, record)) {
    case 'per_item':
    case 'per_room':
      return [select(Quantity), sum('Cost * Quantity')]
    case 'per_night':
      return [select(Quantity), select(Nights), sum('Cost * Nights * Quantity')]
    case 'per_person':
      return [select(People), sum('Cost * People')]
    default:
      return []
  }
}

/** A number, or the path to one. */
function given(value: number | string, record: unknown): unknown {
  return typeof value === 'number' ? value : objectTools.evalPath(record, value, true)
}

/** Whether the record itself has 0 as the most that can be had: its selects offer the usual numbers all the same. */
export function isUsedUp({ max }: ChargeBasis, record: unknown): boolean {
  return typeof max === 'string' && readNumber(given(max, record)) === 0
}

function limit(value: number | string | undefined, record: unknown, usual: number, empty: number): number {
  return value === undefined ? usual : Math.trunc(readNumber(given(value, record)) ?? 0) || empty
}

/** A code or a symbol, or the path to one. Symbols are HTML. */
function currencyOf(currency: string, record: unknown): string {
  const known = symbolOf(currency)
  if (known) return known
  const found = objectTools.evalPath(record, currency, true) || ''
  return symbolOf(found) || stringTools.escapeHtml(String(found))
}

function symbolOf(currency: unknown): string | false {
  return (
    prices.getCurrencySymbolFromCode(currency) ||
    (prices.getCurrencyCodeFromSymbol(currency) && String(currency))
  )
}
