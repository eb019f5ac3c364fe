/** Texts that could not be written: they live as long as the page. */
const memory = new Map<string, string>()

/** Directories and the feeds of others: the largest texts by far, and each can be fetched again. */
const largeLists = /^app_.*_(directory|news_\w+|facebook_posts|tweeter_posts)$/

/**
 * The texts that the browser keeps for this page, those of every app together: `local` holds an app's own. Some pages
 * are refused the store (private windows, frames in other sites), and it may be full.
 */
export const deviceStore = {
  getItem(key: string): string | null {
    return memory.get(key) ?? readable()?.getItem(key) ?? null
  },

  /**
   * Stores a text that the user must not lose, such as a form or an order; large lists may have to leave for it. Throws when
   * it can't be stored.
   */
  setItem(key: string, text: string, mayMakeRoom = true): void {
    try {
      localStorage.setItem(key, text)
    } catch (error) {
      if (!mayMakeRoom) throw error
      storeInsteadOfLists(key, text)
    }
    memory.delete(key)
  },

  /** Stores a text that the app can do without: one that can't be stored lives as long as the page. */
  keep(key: string, text: string): void {
    try {
      deviceStore.setItem(key, text, false)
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

/** The open app goes on with the lists that have left. They stay when even their room is too little. */
function storeInsteadOfLists(key: string, text: string): void {
  const names = Object.keys(localStorage).filter((name) => largeLists.test(name))
  const lists = names.map((name) => [name, localStorage.getItem(name) ?? ''] as const)
  for (const name of names) localStorage.removeItem(name)
  try {
    localStorage.setItem(key, text)
  } catch (error) {
    for (const [name, list] of lists) localStorage.setItem(name, list)
    throw error
  }
  for (const [name, list] of lists) if (!memory.has(name)) memory.set(name, list)
}

function readable(): Storage | undefined {
  try {
    return localStorage
  } catch {
    return undefined
  }
}
