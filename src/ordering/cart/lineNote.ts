import { stringTools } from '../../core/tools/string.ts'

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

/**
 * Reads the note of a line: chosen options, the customer's own words, or both joined by "; ". Sent and reordered lines
 * have them in one text: "(1) Size: Large<br>(2) Extras: Ham, Cheese<br>; no onions".
 */
export const lineNote = {
  /** Both parts as HTML. */
  splitManualNotesAndOptions(note: string): { optionsNotes: string; manualNotes: string } {
    const text = stringTools.decodeSpecialHtml(note)
    const end = text.indexOf('; ')
    const isJoined = end >= 0 && /^\s*(\(|$)/.test(text.slice(0, end))
    // Without options in front, a semicolon is the customer's own.
    const [options, manual] = isJoined
      ? [text.slice(0, end), text.slice(end + 2)]
      : end < 0 && /\([^)]+\)/.test(text)
        ? [text, '']
        : ['', text]
    return { optionsNotes: stringTools.escapeHtml(options), manualNotes: stringTools.escapeHtml(manual) }
  },

  parseNotes(note: string): ParsedLineNote {
    const { optionsNotes, manualNotes } = lineNote.splitManualNotesAndOptions(note)
    const selectedOptions = stringTools
      .decodeSpecialHtml(optionsNotes)
      .replace(/\([^)]+\)\s*/g, '<br>')
      .split('<br>')
      .map((piece) => piece.split(': '))
      .filter(([groupName]) => groupName?.trim())
      .map(([groupName = '', names = '']) => ({
        groupName: groupName.trim(),
        options: names
          .split(', ')
          .map((name) => name.trim())
          .filter(Boolean),
      }))
    const parsedOptionsCount = selectedOptions.reduce((count, { options }) => count + options.length, 0)
    return { selectedOptions, manualNotes, parsedOptionsCount }
  },

  optionsPart(note: string): string {
    return stringTools.decodeSpecialHtml(lineNote.splitManualNotesAndOptions(note).optionsNotes)
  },

  /** The customer's own words as they were typed. */
  ownWords(note: string): string {
    return stringTools.decodeSpecialHtml(lineNote.splitManualNotesAndOptions(note).manualNotes)
  },
}
