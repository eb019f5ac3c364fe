/** Tells texts apart without keeping what somebody has written. */
export function fingerprint(text: string): string {
  let [first, second] = [0x811c9dc5, 0x1b873593]
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at)
    first = Math.imul(first ^ code, 0x01000193)
    second = Math.imul(second + code, 0x85ebca6b) ^ (second >>> 13)
  }
  return [first, second].map((part) => (part >>> 0).toString(36)).join('-')
}
