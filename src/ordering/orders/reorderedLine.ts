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

/** The dish may need a choice today that nobody was asked for then. */
function lacksChoice({ jsonOptions }: CartItem, groups: readonly PricedGroup[]): boolean {
  return Object.entries(jsonOptions ?? {}).some(([name, group]) => {
    const chosen = groups.find(({ groupName }) => groupName === plain(name))?.updatedOptions ?? []
    return chosen.length === 0 && !itemOptions.accepts(group, 0)
  })
}

/** A line of a past order, whose options stand in its note, by the menu of today. */
export const reorderedLine = {
  /** The line with its price of today; false when some of its options are gone. */
  updateOptionsAndPrice(line: CartItem): CartItem | false {
    const { selectedOptions, parsedOptionsCount, manualNotes } = lineNote.parseNotes(line.note, line)
    const groups = reorderedLine.retrieveOptionsPrices(line, selectedOptions)
    const found = groups.reduce((count, { updatedOptions }) => count + updatedOptions.length, 0)
    const ownPrice = readAmount(line.price) ?? 0
    const price = groups.reduce((sum, { cost }) => sum + cost, ownPrice)
    // A dish without a price of its own costs what is chosen: extras alone don't pay for it.
    const isGivenAway =
      ownPrice === 0 && (lacksChoice(line, groups) || itemOptions.pricingOptions(line, price).length > 0)
    if (found < parsedOptionsCount || isGivenAway) return false
    return {
      ...line,
      ordered_price: inCents(price).toFixed(2),
      note: reorderedLine.rebuildFormattedNotes(groups, manualNotes),
    }
  },

  retrieveOptionsPrices(line: CartItem, groups: readonly NotedGroup[]): PricedGroup[] {
    const menuGroups = Object.entries(line.jsonOptions ?? {})
    return groups.map((noted) => {
      const lists = line.options?.filter(({ label }) => plain(label) === noted.groupName) ?? []
      // Two lists may have the same name: the second group was chosen from the second one.
      const at = groups.filter(({ groupName }) => groupName === noted.groupName).indexOf(noted)
      const choices = [...lists.slice(at), ...lists.slice(0, at)].flatMap(({ items }) => items)
      const group = menuGroups.find(([name]) => plain(name) === noted.groupName)?.[1] ?? { choices, cost: '' }
      // Two may have the same name, and one or both were chosen.
      const left = [...noted.options]
      const updatedOptions = group.choices.filter(({ name }) => {
        const position = left.indexOf(plain(name))
        if (position >= 0) left.splice(position, 1)
        return position >= 0
      })
      const cost = itemOptions.groupCost(
        group,
        updatedOptions.map((data) => ({ data })),
      )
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
