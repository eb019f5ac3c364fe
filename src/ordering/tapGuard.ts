/**
 * Lets one tap through and then none for a while, in ms: a second one would start the same again.
 *
 *     const isFirstTap = tapGuard(1000)
 *     if (!isFirstTap()) return
 */
export function tapGuard(pause: number): () => boolean {
  let lastTap = -Infinity
  return () => {
    if (performance.now() - lastTap < pause) return false
    lastTap = performance.now()
    return true
  }
}
