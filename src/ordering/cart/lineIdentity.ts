import { isRecord } from '../../core/isRecord.ts'
import { stringTools } from '../../core/tools/string.ts'
import type { CartItem } from '../types.ts'
import { lineNote, type NotedGroup } from './lineNote.ts'

/** What makes a line the same as another: two with equal records are portions of one dish. */
interface CanonicalLine {
  id: unknown
  name: unknown
  price: unknown
  note?: string
  selectedOptions: NotedGroup[]
}

export const lineIdentity = {
  generateItem(line: CartItem): CanonicalLine {
    const { id, name, price, note = '' } = line
    const { selectedOptions, manualNotes } = lineNote.parseNotes(note)
    // A line from the menu keeps its choices apart from its note, a reordered one only there.
    const groups = [...selectedOptions, ...chosenOf(line)]
    const ownGroups = groups.filter(
      ({ groupName }, position) => groups.findIndex((one) => one.groupName === groupName) === position,
    )
    return {
      id,
      name,
      price,
      note: manualNotes,
      selectedOptions: ownGroups
        .map(({ groupName, options }) => ({ groupName, options: [...options].sort() }))
        .sort((a, b) => (a.groupName < b.groupName ? -1 : 1)),
    }
  },

  /** Whether two values are the same through and through. A number equals its digits. */
  compareObjects(one: unknown, other: unknown): boolean {
    if (Array.isArray(one) && Array.isArray(other)) {
      return (
        one.length === other.length && one.every((value, at) => lineIdentity.compareObjects(value, other[at]))
      )
    }
    if (isRecord(one) && isRecord(other)) {
      const names = Object.keys(one)
      return (
        names.length === Object.keys(other).length &&
        names.every((name) => name in other && lineIdentity.compareObjects(one[name], other[name]))
      )
    }
    if (typeof one === 'number' || typeof other === 'number') return Number(one) === Number(other)
    return one === other
  },

  /** The chosen options as the order has them: "(1)Size: Large <br>(2)Extras: Ham, Cheese". */
  formatOptions(line: CartItem): string {
    const single = line.arraySelectedOptions?.length ?? 0
    return chosenOf(line)
      .map((group, at) => `${at < single ? '' : '<br>'}(${at + 1})${textOf(group)}`)
      .join(' ')
  },

  /** The same for the rows of the cart: "(1) Size: Large<br/>(2) Extras: Ham, Cheese". */
  formatOptionsCart(line: CartItem): string {
    return numberedGroups(chosenOf(line))
  },
}

/**
 * The choices that a line from the menu carries: those of its option lists, then those of its option groups, in the order
 * of the menu.
 */
function chosenOf({ arraySelectedOptions = [], arraySelectedGroupOptions = {} }: CartItem): NotedGroup[] {
  return [
    ...arraySelectedOptions.map(({ name, content }) => ({
      groupName: plain(name),
      options: content ? [plain(content)] : [],
    })),
    ...Object.entries(arraySelectedGroupOptions).map(([name, choices]) => ({
      groupName: plain(name),
      options: [...choices].sort((a, b) => a.index - b.index).map(({ data }) => plain(data.name)),
    })),
  ]
}

/** A name as people read it. Some come with entities, whose semicolons would end the options of a note. */
export function plain(name: string): string {
  return stringTools.decodeSpecialHtml(name).trim()
}

/** Groups as the rows of the cart show them, as HTML. */
export function numberedGroups(groups: readonly NotedGroup[]): string {
  return groups.map((group, at) => `(${at + 1}) ${textOf(group)}`).join('<br/>')
}

function textOf({ groupName, options }: NotedGroup): string {
  return stringTools.escapeHtml(`${groupName}: ${options.join(', ')}`)
}
