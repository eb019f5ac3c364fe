import { prices } from '../prices.ts'

const escapes: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#039;',
}

/** The entities that have come up, with their characters. */
const entities = new Map<string, string>()

/** A text as services send it: one of digits may be a number, and none null. */
export type SentText = string | number | null | undefined

export const stringTools = {
  /** Writes a date into patterns like "DD/MM/YYYY"; formats of other types are ignored. */
  applyFormats(value: unknown, formats: unknown): unknown {
    if (value == null || value === '' || !Array.isArray(formats)) return value
    let result = value
    for (const format of formats as ({ type?: string; pattern?: string } | null)[]) {
      if (format?.type === 'date') result = writeDate(toLocalDate(value), String(format.pattern))
    }
    return result
  },

  escapeHtml(text: SentText): string {
    return String(text ?? '').replace(/[&<>"']/g, (character) => escapes[character] ?? character)
  },

  /** Turns entities back into characters, for names that are shown as plain text. Only "&nbsp;" stays. */
  decodeSpecialHtml(text: SentText): string {
    return String(text ?? '').replace(/&(?!nbsp;)#?\w+;/g, characterOf)
  },

  /** Each Word With A Capital. The rest of a word stays as it is, unless `forceLower` is set. */
  toTitleCase<T>(text: T, options: { forceLower?: boolean } = {}): T | string {
    if (typeof text !== 'string') return text
    const given = options.forceLower ? text.toLowerCase() : text
    return given.replace(/[\p{L}\p{N}][^\s-]*/gu, (word) => {
      const [first = ''] = word
      return first.toUpperCase() + word.slice(first.length)
    })
  },

  /** All lower case, but for the first letter of each sentence. */
  toSentenceCase(text: string): string {
    return text.toLowerCase().replace(/(?:^|[.?!]\s*)[\p{L}\p{N}_]/gu, (start) => start.toUpperCase())
  },

  /** The first whole number in a text: 34 for " 34px". */
  extractInteger(text: unknown): number | null {
    const digits = typeof text === 'string' ? /\d+/.exec(text) : null
    return digits && Number(digits[0])
  },
}

function characterOf(entity: string): string {
  const known = entities.get(entity)
  if (known !== undefined) return known
  const { body } = new DOMParser().parseFromString(`<p>${entity}`, 'text/html')
  const character = body.textContent ?? entity
  entities.set(entity, character)
  return character
}

/** A date without a time is that day wherever the device is. */
export function toLocalDate(value: unknown): Date {
  const isDay = typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value)
  return new Date(isDay ? `${value}T00:00` : (value as string | number | Date))
}

function writeDate(date: Date, pattern: string): string {
  const year = date.getFullYear()
  return pattern
    .replace('YYYY', String(year))
    .replace('YY', prices.zeroPadding(year % 100))
    .replace('MM', prices.zeroPadding(date.getMonth() + 1))
    .replace('DD', prices.zeroPadding(date.getDate()))
}
