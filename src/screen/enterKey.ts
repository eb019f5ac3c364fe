/**
 * Whether Enter ends what is typed. In Japanese and Chinese it first confirms a word, and has another code then. `isComposing`
 * doesn't tell: keyboards of Android compose every word.
 */
export function endsTyping({ key, keyCode }: KeyboardEvent): boolean {
  return key === 'Enter' && keyCode !== 229
}
