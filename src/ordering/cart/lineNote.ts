import { stringTools } from '../../core/tools/string.ts'
import type { MenuItem } from '../types.ts'
import { plain, withoutEntities } from './lineIdentity.ts'

/** Options of one kind that were chosen for a line, as read from its note. */
export interface NotedGroup {
  groupName: string
  options: string[]
}

interface ParsedLineNote {
  selectedOptions: NotedGroup[]
  /** The customer's own words, as HTML. */
  manualNotes: string
  parsedOptionsCount: number
}

/** Chosen options begin with a number in brackets and the name of a group; brackets elsewhere are the customer's own. */
const optionsStart = /^\s*(<br>\s*)?\(\d+\)[^;]*:(\s|$)/
/** Nothing is parted at the blanks of a name while this sign, which Unicode leaves to everybody's own use, stands for them. */
const innerBlank = '\ue000'

/**
 * The note of a line: chosen options, the customer's own words, or both joined by "; ". Sent and reordered lines have them
 * in one text: "(1) Size: Large<br>(2) Extras: Ham, Cheese<br>; no onions".
 */
export const lineNote = {
  /** Both parts as HTML. */
  splitManualNotesAndOptions(note: string): { optionsNotes: string; manualNotes: string } {
    const [options, ownWords] = partsOf(note)
    return { optionsNotes: stringTools.escapeHtml(options), manualNotes: stringTools.escapeHtml(ownWords) }
  },

  /** With the dish, its names are read as a whole: "Yes, please", "Step 1: Bread", "Samosas (2)". */
  parseNotes(note: string, dish: Pick<MenuItem, 'options' | 'jsonOptions'> = {}): ParsedLineNote {
    const { optionsNotes, manualNotes } = lineNote.splitManualNotesAndOptions(note)
    const selectedOptions = groupsIn(stringTools.decodeSpecialHtml(optionsNotes), namesOf(dish))
    const parsedOptionsCount = selectedOptions.reduce((count, group) => count + group.options.length, 0)
    return { selectedOptions, manualNotes, parsedOptionsCount }
  },

  optionsPart: (note: string): string =>
    stringTools.decodeSpecialHtml(lineNote.splitManualNotesAndOptions(note).optionsNotes),

  /** The customer's own words as they were typed. */
  ownWords: (note: string): string =>
    stringTools.decodeSpecialHtml(lineNote.splitManualNotesAndOptions(note).manualNotes),

  /** A note that is read back as these two parts. */
  join(options: string, ownWords: string): string {
    const looksJoined = ownWords.startsWith('; ') || optionsStart.test(ownWords)
    if (!options && !looksJoined) return ownWords
    return ownWords ? `${options}; ${ownWords}` : options
  },

  /** The same note without separators that have nothing to separate. */
  tidy: (note: string): string => lineNote.join(lineNote.optionsPart(note), lineNote.ownWords(note)),
}

function partsOf(note: string): [options: string, ownWords: string] {
  const text = withoutEntities(note)
  if (!text.startsWith('; ') && !optionsStart.test(text)) return ['', text]
  const end = text.indexOf('; ')
  return end < 0 ? [text, ''] : [text.slice(0, end), text.slice(end + 2)]
}

/** What can be chosen for a dish, and the names of its groups: the longest first, as one may be part of another. */
function namesOf({ options, jsonOptions }: Pick<MenuItem, 'options' | 'jsonOptions'>): string[] {
  const lists = (options ?? []).flatMap(({ label, items }) => [{ name: label }, ...items])
  const groups = Object.entries(jsonOptions ?? {}).flatMap(([name, { choices }]) => [{ name }, ...choices])
  return [...lists, ...groups].map(({ name }) => plain(name)).sort((a, b) => b.length - a.length)
}

/** Only the numbers that count on begin a group: "(1)Drink: Cola (330) <br>(2)Size: Large" has two, "(1)Extras: (2) eggs" one. */
function groupsIn(options: string, names: readonly string[]): NotedGroup[] {
  const joined = (name: string) => name.replaceAll(' ', innerBlank)
  const restored = (name: string) => name.trim().replaceAll(innerBlank, ' ')
  const text = names.reduce((all, name) => all.replaceAll(name, joined), options)
  let next: number | undefined
  const lines = text.replace(/(^|\s|<br>)\((\d+)\)(?!\ue000)/g, (all, _before, digits: string) => {
    const number = Number(digits)
    if (number !== (next ?? number)) return all
    next = number + 1
    return '\n'
  })
  return lines
    .replaceAll('<br>', '')
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => {
      const [, groupName = line, chosen = ''] = /^(.*?):(?:\s+(.*))?$/.exec(line.trim()) ?? []
      return { groupName: restored(groupName), options: chosen.split(', ').map(restored).filter(Boolean) }
    })
}
