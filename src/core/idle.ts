/** Runs work that can wait until the phone has nothing better to do. */
export function whenIdle(work: () => void): void {
  // Missing on older iPhones.
  const request = (globalThis as { requestIdleCallback?: (work: () => void) => number }).requestIdleCallback
  if (request) request(work)
  else setTimeout(work, 300)
}
