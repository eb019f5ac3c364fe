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
    const noted = new Set(selectedOptions.map(({ groupName }) => groupName))
    // Two lists of options may have the same name.
    const groups = [...selectedOptions, ...chosenOf(line).filter(({ groupName }) => !noted.has(groupName))]
    return {
      id,
      name,
      price,
      note: manualNotes,
      selectedOptions: groups
        .map(({ groupName, options }) => ({ groupName, options: [...options].sort() }))
        .sort((a, b) => (keyOf(a) < keyOf(b) ? -1 : 1)),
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
    const single = line.arraySelectedOptions?.filter(({ content }) => content).length ?? 0
    return chosenOf(line)
      .map((group, at) => `${at < single ? '' : '<br>'}(${at + 1})${textOf(group)}`)
      .join(' ')
  },

  /** The same for the rows of the cart: "(1) Size: Large<br/>(2) Extras: Ham, Cheese". */
  formatOptionsCart(line: CartItem): string {
    return numberedGroups(chosenOf(line))
  },
}

/** Groups stand by their names, those of one name by what was chosen. */
function keyOf({ groupName, options }: NotedGroup): string {
  return [groupName, ...options].join('\n')
}

/** The dish with its options, whatever the menu calls it by now, and whatever it costs there. */
export function dishOf(line: CartItem): object {
  const { id, selectedOptions } = lineIdentity.generateItem(line)
  return { id: String(id), selectedOptions }
}

/**
 * The choices that a line from the menu carries: those of its option lists, then those of its option groups, in the order
 * of the menu.
 */
function chosenOf({ arraySelectedOptions = [], arraySelectedGroupOptions = {} }: CartItem): NotedGroup[] {
  return [
    // A choice that was taken back has left an option without content.
    ...arraySelectedOptions
      .filter(({ content }) => content)
      .map(({ name, content }) => ({ groupName: plain(name), options: [plain(content)] })),
    ...Object.entries(arraySelectedGroupOptions).map(([name, choices]) => ({
      groupName: plain(name),
      options: [...choices].sort((a, b) => a.index - b.index).map(({ data }) => plain(data.name)),
    })),
  ]
}

/** A name as people read it. Some come with entities, whose semicolons would end the options of a note. */
export function plain(name: string): string {
  return withoutEntities(name).trim()
}

/** Older versions sent the "&ntilde;" of a menu as "&amp;ntilde;", and some menus have such names themselves. */
export function withoutEntities(text: string): string {
  return stringTools.decodeSpecialHtml(stringTools.decodeSpecialHtml(text))
}

/** Groups as the rows of the cart show them, as HTML. */
export function numberedGroups(groups: readonly NotedGroup[]): string {
  return groups.map((group, at) => `(${at + 1}) ${textOf(group)}`).join('<br/>')
}

function textOf({ groupName, options }: NotedGroup): string {
  return stringTools.escapeHtml(`${groupName}: ${options.join(', ')}`)
}
