import { settings } from './settings.ts'

/** Texts kept on the device, each app's in a namespace of its own. Storage failures reach the caller. */
export class Local {
  /** Keeps a value as text. A value identical to `removeValue` removes the key instead. */
  setItem(key: string, value?: unknown, options: { removeValue?: unknown } = {}): void {
    const storageKey = this._storageKey(key)
    if (value === options.removeValue) localStorage.removeItem(storageKey)
    else localStorage.setItem(storageKey, String(value))
  }

  getItem(key: string): string | null {
    // Older versions stored keys without a namespace.
    return localStorage.getItem(this._storageKey(key)) ?? localStorage.getItem(key)
  }

  removeItem(key: string): void {
    localStorage.removeItem(this._storageKey(key))
  }

  /** Empties this app's namespace, and forgets any chosen preview app so that a reload doesn't open it again. */
  clear(): void {
    const keys = Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at) ?? '')
    for (const key of keys) {
      if (key.startsWith(this._storageKey('')) || key.endsWith('appnew')) localStorage.removeItem(key)
    }
  }

  _storageKey(key: string): string {
    return `app_${settings.appcode}_${key}`
  }
}

export const local = new Local()
