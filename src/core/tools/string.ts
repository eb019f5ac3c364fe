import { prices } from '../prices.ts'

const escapes: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#039;',
}

const entities = new Map([
  ['&amp;', '&'],
  ['&#038;', '&'],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#039;', "'"],
  ['&#8217;', '’'],
  ['&#8216;', '‘'],
  ['&#8211;', '–'],
  ['&#8212;', '—'],
  ['&#8230;', '…'],
  ['&#8221;', '”'],
])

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

  /** Turns the common entities back into characters and leaves the others. */
  decodeSpecialHtml(text: SentText): string {
    return String(text ?? '').replace(/&[A-Za-z0-9#]{2,5};/g, (entity) => entities.get(entity) ?? entity)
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
