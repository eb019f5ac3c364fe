/** What could not be written, for as long as the page lives. */
const memory = new Map<string, string>()

/**
 * The texts that the browser keeps for this page, those of every app together: `local` holds an app's own. Some pages
 * are refused the store (private windows, frames in other sites), and it may be full.
 */
export const deviceStore = {
  getItem(key: string): string | null {
    return memory.get(key) ?? readable()?.getItem(key) ?? null
  },

  /** Throws when the text can't be stored. For what the user must know of: a form, an order. */
  setItem(key: string, text: string): void {
    localStorage.setItem(key, text)
    memory.delete(key)
  },

  /** For what the app can do without: a text that can't be stored lives as long as the page. */
  keep(key: string, text: string): void {
    try {
      deviceStore.setItem(key, text)
    } catch {
      memory.set(key, text)
    }
  },

  removeItem(key: string): void {
    memory.delete(key)
    readable()?.removeItem(key)
  },

  keys(): string[] {
    return [...new Set([...memory.keys(), ...Object.keys(readable() ?? {})])]
  },
}

function readable(): Storage | undefined {
  try {
    return localStorage
  } catch {
    return undefined
  }
}
