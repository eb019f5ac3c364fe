/** Uses the tab's own store: it has room where the device's is full, outlives a reload, and no other tab sees it. */
export function ofTab<T>(use: (store: Storage) => T): T | undefined {
  try {
    return use(sessionStorage)
  } catch {
    return undefined
  }
}
