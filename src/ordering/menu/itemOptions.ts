import { inCents, prices, readAmount } from '../../core/prices.ts'
import type { CartItem, Choice, MenuItem, OptionGroup, SelectedChoice, SelectedOption } from '../types.ts'

/** What can be chosen with a dish, what it costs and how much of it has to be chosen. */
export const itemOptions = {
  hasOptions({ options, jsonOptions }: Pick<MenuItem, 'options' | 'jsonOptions'>): boolean {
    return Boolean(options?.length) || Object.keys(jsonOptions ?? {}).length > 0
  },

  /** How many choices a group wants: "2 Required, Select up to 3". */
  restriction(group: OptionGroup): string {
    const { min, max } = limitsOf(group)
    return [
      min > 0 && (min === 1 ? 'Required' : `${min} Required`),
      max > 0 && (max === 1 ? 'Select one option' : `Select up to ${max}`),
    ]
      .filter(Boolean)
      .join(', ')
  },

  accepts(group: OptionGroup, count: number): boolean {
    const { min, max } = limitsOf(group)
    return count >= min && (max === 0 || count <= max)
  },

  /** Options that must be chosen from, as the dish has no price but theirs. A free one has the price 0. */
  pricingOptions(dish: Pick<MenuItem, 'price' | 'options' | 'jsonOptions'>, unitPrice: number): string[] {
    if (dish.price || unitPrice !== 0) return []
    const lists = (dish.options ?? []).map(
      ({ label, items }) => [label, { choices: items, cost: '' }] as const,
    )
    const isPaid = ([, group]: readonly [string, OptionGroup]) =>
      group.choices.length > 0 && group.choices.every((data) => itemOptions.groupCost(group, [{ data }]) > 0)
    return [...lists, ...Object.entries(dish.jsonOptions ?? {})].filter(isPaid).map(([name]) => name)
  },

  isFixed({ cost }: OptionGroup): boolean {
    return cost === 'fixed'
  },

  groupCost(group: OptionGroup, chosen: readonly Pick<SelectedChoice, 'data'>[]): number {
    if (itemOptions.isFixed(group)) return chosen.length > 0 ? (readAmount(group.fixedValue) ?? 0) : 0
    return sumOf(chosen.map(({ data }) => data))
  },

  /** A price that may be left out. */
  priceText(price: string | number): string {
    return prices.formatPriceWithSymbol(readAmount(price) ?? 0)
  },

  /** One unit with its options, with the currency's decimals. */
  unitPrice(item: Pick<CartItem, 'price' | 'jsonOptions'> & Choices): string {
    const { price, jsonOptions, arraySelectedOptions = [], arraySelectedGroupOptions = {} } = item
    const groups = Object.entries(arraySelectedGroupOptions).map(([name, choices]) => {
      const group = jsonOptions?.[name]
      return group ? itemOptions.groupCost(group, choices) : 0
    })
    const options = groups.reduce((sum, cost) => sum + cost, sumOf(arraySelectedOptions))
    return prices.add_point_value(inCents((readAmount(price) ?? 0) + options))
  },
}

interface Choices {
  arraySelectedOptions?: SelectedOption[]
  arraySelectedGroupOptions?: Record<string, SelectedChoice[]>
}

/** 0 stands for no limit. */
function limitsOf({ min, max }: OptionGroup) {
  return { min: wholeNumber(min), max: wholeNumber(max) }
}

function wholeNumber(value: unknown): number {
  return Math.trunc(readAmount(value) ?? 0)
}

function sumOf(choices: readonly Pick<Choice, 'price'>[]): number {
  return choices.reduce((sum, { price }) => sum + (readAmount(price) ?? 0), 0)
}
