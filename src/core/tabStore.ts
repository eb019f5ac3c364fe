import { local } from './local.ts'

/**
 * The tab's own store: it has room where the device's is full, outlives a reload, and no other tab sees it. Like `local` it
 * keeps apart what belongs to each app. Where a browser refuses it, it stays empty.
 */
export const tabStore = {
  getItem: (key: string): string | null => use((store) => store.getItem(local.storageKey(key))) ?? null,

  setItem: (key: string, value: string): void => use((store) => store.setItem(local.storageKey(key), value)),

  removeItem: (key: string): void => use((store) => store.removeItem(local.storageKey(key))),
}

function use<T>(work: (store: Storage) => T): T | undefined {
  try {
    return work(sessionStorage)
  } catch {
    return undefined
  }
}
