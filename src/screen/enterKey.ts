/** Whether Enter ends what is typed. In Japanese and Chinese it first confirms a word; Safari says so only by the old code. */
export function endsTyping({ key, isComposing, keyCode }: KeyboardEvent): boolean {
  return key === 'Enter' && !isComposing && keyCode !== 229
}
