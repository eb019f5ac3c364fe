import { deviceStore } from './deviceStore.ts'

type Change = { key: string } & Pick<StorageEvent, 'oldValue' | 'newValue'>

/**
 * Tells what other windows change in the store. The browser's way back brings a page as it was left, and no event of the time
 * between: it hears then what has changed since.
 */
export function followStore(isMeant: (key: string) => boolean, tell: (change: Change) => void): void {
  window.addEventListener('storage', ({ key, oldValue, newValue }) => {
    if (key !== null && isMeant(key)) tell({ key, oldValue, newValue })
  })
  const keys = () => deviceStore.keys().filter(isMeant)
  window.addEventListener('pagehide', () => {
    const before = new Map(keys().map((key) => [key, deviceStore.getItem(key)]))
    const wake = () => {
      for (const key of new Set([...before.keys(), ...keys()])) {
        const [oldValue, newValue] = [before.get(key) ?? null, deviceStore.getItem(key)]
        if (oldValue !== newValue) tell({ key, oldValue, newValue })
      }
    }
    window.addEventListener('pageshow', wake, { once: true })
  })
}
