import { isRecord } from './isRecord.ts'

export const json = {
  /** The value of a JSON text; null for anything that is no text or is empty. Throws on malformed text. */
  parseJsonOrNull(text: unknown): unknown {
    return typeof text === 'string' && text !== '' ? parse(text) : null
  },
}

/** The value of a JSON text; null also for malformed text. */
export function readJson(text: unknown): unknown {
  try {
    return json.parseJsonOrNull(text)
  } catch {
    return null
  }
}

/** Services leave gaps in their lists: null instead of a record. Nobody who reads a list has to think of them. */
function parse(text: string): unknown {
  const mayHaveGaps = /[[,]\s*null\s*[,\]]/.test(text)
  return JSON.parse(text, mayHaveGaps ? closeGaps : undefined)
}

function closeGaps(_: string, value: unknown): unknown {
  return Array.isArray(value) && value.some(isRecord) ? value.filter((one) => one !== null) : value
}
