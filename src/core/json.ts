export const json = {
  /** The value of a JSON text; null for anything that is no text or is empty. Throws on malformed text. */
  parseJsonOrNull(text: unknown): unknown {
    return typeof text === 'string' && text !== '' ? (JSON.parse(text) as unknown) : null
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
