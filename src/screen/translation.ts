/**
 * A browser that translates the page puts a <font> in the place of each text. lit-html goes on writing to what stands there
 * as if it were that text: without this, a translated cart keeps the price that it had.
 */
export function writeThroughTranslation(): void {
  Object.defineProperty(HTMLFontElement.prototype, 'data', {
    configurable: true,
    set(this: Node, text: string) {
      this.textContent = text
    },
  })
}
