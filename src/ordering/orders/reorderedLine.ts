import { inCents, readAmount } from '../../core/prices.ts'
import { plain } from '../cart/lineIdentity.ts'
import { lineNote, type NotedGroup } from '../cart/lineNote.ts'
import { itemOptions } from '../menu/itemOptions.ts'
import type { CartItem, Choice } from '../types.ts'

interface PricedGroup extends NotedGroup {
  /** Those of the chosen options that the menu still has, as it writes them. */
  updatedOptions: Choice[]
  cost: number
}

/** A line of a past order, whose options stand in its note, by the menu of today. */
export const reorderedLine = {
  /** The line with its price of today; false when some of its options are gone. */
  updateOptionsAndPrice(line: CartItem): CartItem | false {
    const { selectedOptions, parsedOptionsCount, manualNotes } = lineNote.parseNotes(line.note)
    const groups = reorderedLine.retrieveOptionsPrices(line, selectedOptions)
    const found = groups.reduce((count, { updatedOptions }) => count + updatedOptions.length, 0)
    if (found < parsedOptionsCount) return false
    const price = groups.reduce((sum, { cost }) => sum + cost, readAmount(line.price) ?? 0)
    return {
      ...line,
      ordered_price: inCents(price).toFixed(2),
      note: reorderedLine.rebuildFormattedNotes(groups, manualNotes),
    }
  },

  retrieveOptionsPrices(line: CartItem, groups: readonly NotedGroup[]): PricedGroup[] {
    const menuGroups = Object.entries(line.jsonOptions ?? {})
    return groups.map((noted) => {
      const group = menuGroups.find(([name]) => plain(name) === noted.groupName)?.[1]
      const lists = line.options?.filter(({ label }) => plain(label) === noted.groupName) ?? []
      const offered = group ? group.choices : lists.flatMap(({ items }) => items)
      const updatedOptions = offered.filter(({ name }) => noted.options.includes(plain(name)))
      const isCharged = group && itemOptions.isFixed(group) && updatedOptions.length > 0
      const fixed = isCharged ? (readAmount(group.fixedValue) ?? 0) : 0
      const cost = updatedOptions.reduce((sum, { price }) => sum + (readAmount(price) ?? 0), fixed)
      return { ...noted, updatedOptions, cost }
    })
  },

  rebuildFormattedNotes(groups: readonly PricedGroup[], ownWords: string): string {
    const options = groups.map(({ groupName, updatedOptions }, at) => {
      const names = updatedOptions.map(({ name }) => name).join(', ')
      return `(${at + 1}) ${groupName}: ${names}<br>`
    })
    return `${options.join('')}; ${ownWords}`
  },
}
