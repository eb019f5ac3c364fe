/** Texts that could not be written: they live as long as the page. */
const memory = new Map<string, string>()

/**
 * The texts that the browser keeps for this page, those of every app together: `local` holds an app's own. Some pages
 * are refused the store (private windows, frames in other sites), and it may be full.
 */
export const deviceStore = {
  getItem(key: string): string | null {
    return memory.get(key) ?? readable()?.getItem(key) ?? null
  },

  /** Stores a text that the user must not lose, such as a form or an order. Throws when it can't be stored. */
  setItem(key: string, text: string): void {
    localStorage.setItem(key, text)
    memory.delete(key)
  },

  /** Stores a text that the app can do without: one that can't be stored lives as long as the page. */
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
