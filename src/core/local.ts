import { deviceStore } from './deviceStore.ts'
import { settings } from './settings.ts'

/** Texts kept on the device, each app's in a namespace of its own. */
export class Local {
  private readonly appcode: string | undefined

  /** The store of the app that plays, whichever that is; or that of a given app. */
  constructor(appcode?: string) {
    this.appcode = appcode
  }

  /**
   * Keeps a value as text. A value identical to `removeValue` removes the key instead. Throws when it can't be stored:
   * the caller tells the user, who must not lose a form or an order. For all else there is `keep`.
   */
  setItem(key: string, value?: unknown, options: { removeValue?: unknown } = {}): void {
    if (value === options.removeValue) this.removeItem(key)
    else deviceStore.setItem(this.storageKey(key), String(value))
  }

  /** Keeps a value that the app can do without: one that can't be stored lives as long as the page. */
  keep(key: string, value: string | number | boolean): void {
    deviceStore.keep(this.storageKey(key), String(value))
  }

  getItem(key: string): string | null {
    // Older versions stored keys without a namespace.
    return deviceStore.getItem(this.storageKey(key)) ?? deviceStore.getItem(key)
  }

  removeItem(key: string): void {
    deviceStore.removeItem(this.storageKey(key))
  }

  /** Removes a value for good, also where older versions have left it without a namespace. */
  forget(key: string): void {
    this.removeItem(key)
    deviceStore.removeItem(key)
  }

  /** Empties this app's namespace, and forgets any chosen preview app so that a reload doesn't open it again. */
  clear(): void {
    for (const key of deviceStore.keys()) {
      if (key.startsWith(this.storageKey('')) || key.endsWith('appnew')) deviceStore.removeItem(key)
    }
  }

  storageKey(key: string): string {
    return `app_${this.appcode ?? settings.appcode}_${key}`
  }
}

export const local = new Local()
