/**
 * Lets one tap through and then none for a while: a second one would start the same again. A refused tap counts anew.
 *
 *     const isFirstTap = tapGuard(1000)
 *     if (!isFirstTap()) return
 */
export function tapGuard(pause: number): () => boolean {
  let lastTap = -Infinity
  return () => {
    const isFree = performance.now() - lastTap >= pause
    lastTap = performance.now()
    return isFree
  }
}
