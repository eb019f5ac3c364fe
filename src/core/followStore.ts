import { deviceStore } from './deviceStore.ts'

type Change = { key: string } & Pick<StorageEvent, 'oldValue' | 'newValue'>

/**
 * Tells what other windows change in the store. A page that comes out of the browser's back/forward cache hears what has changed
 * since it went in, and not again from the events of that time: Chromium brings them late, WebKit never.
 */
export function followStore(isMeant: (key: string) => boolean, tell: (change: Change) => void): void {
  let before = new Map<string, string | null>()
  let woken = 0
  window.addEventListener('storage', ({ key, oldValue, newValue, timeStamp }) => {
    if (key === null || !isMeant(key) || timeStamp < woken) return
    // The page goes on for a moment after it has been left.
    before.set(key, newValue)
    tell({ key, oldValue, newValue })
  })
  const keys = () => deviceStore.keys().filter(isMeant)
  window.addEventListener('pagehide', () => {
    before = new Map(keys().map((key) => [key, deviceStore.getItem(key)]))
    const wake = () => {
      woken = performance.now()
      for (const key of new Set([...before.keys(), ...keys()])) {
        const [oldValue, newValue] = [before.get(key) ?? null, deviceStore.getItem(key)]
        if (oldValue !== newValue) tell({ key, oldValue, newValue })
      }
    }
    window.addEventListener('pageshow', wake, { once: true })
  })
}
