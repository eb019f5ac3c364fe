import { prices, readAmount } from '../core/prices.ts'
import type { ShopOptionGroup } from './types.ts'

const none = { name: '-', price: 0 }

/** The options as the page offers them: the first item is chosen, and what is not required can be left out. */
export function offeredOptions(groups: readonly ShopOptionGroup[]): ShopOptionGroup[] {
  return groups.map((group) => ({
    ...group,
    items: [...(isRequired(group) ? [] : [none]), ...(group.items || [])],
    selected: 0,
  }))
}

/** The price with what the chosen options add to it. */
export function priceWith(basePrice: string, groups: readonly ShopOptionGroup[]): string {
  const extra = groups.reduce((sum, group) => sum + (readAmount(chosenItem(group)?.price) ?? 0), 0)
  return prices.add_point_value((readAmount(basePrice) ?? 0) + extra)
}

/** "Size: Large, Base: Deep Pan" */
export function noteOf(groups: readonly ShopOptionGroup[]): string {
  return groups.map((group) => `${group.label}: ${chosenItem(group)?.name ?? ''}`).join(', ')
}

/** The flag may come as a text. */
function isRequired({ required }: ShopOptionGroup): boolean {
  return Boolean(required) && !['false', '0'].includes(String(required))
}

function chosenItem({ items, selected = 0 }: ShopOptionGroup) {
  return items[selected]
}
