// Scripts that run in the page, before its own ones: each must do without anything outside itself.

import type { Settings } from '../src/core/settings.ts'

/** Lays the test's settings over those that settings.js is about to set. */
export function changeSettings(changes: Partial<Settings>) {
  let served: Partial<Settings> | undefined
  Object.defineProperty(globalThis, 'playerSettings', {
    get: () => ({ ...served, ...changes }),
    set: (settings: Partial<Settings>) => (served = settings),
  })
}

/** Fills the local store at the first start only: a reload must find what the app itself has stored since. */
export function storeOnce(entries: Record<string, string>) {
  if (sessionStorage.getItem('stored-by-test')) return
  sessionStorage.setItem('stored-by-test', '1')
  for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value)
}

/** Storage as in the frame of another site, or in a browser without any room left. */
export function brokenStorage(state: 'refused' | 'full') {
  if (state === 'full') {
    Storage.prototype.setItem = () => {
      throw new DOMException('The quota has been exceeded.', 'QuotaExceededError')
    }
    return
  }
  for (const name of ['localStorage', 'sessionStorage', 'indexedDB']) {
    Object.defineProperty(globalThis, name, {
      get: () => {
        throw new DOMException('Access is denied for this document.', 'SecurityError')
      },
    })
  }
}
