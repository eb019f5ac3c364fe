import { stringTools } from '../core/tools/string.ts'

/** The logos of the cards that a method takes, as HTML. The style sheet draws each by the class of its name. */
export function cardLogos(cards: readonly string[]): string[] {
  return cards
    .filter((card) => card !== 'paypal')
    .map((card) => `<span class="card_logo ${stringTools.escapeHtml(card)}"></span>`)
}

/** At most five in a row, and the last row as full as it can be. */
export function inRows<T>(logos: readonly T[]): T[][] {
  const length = rowLength(logos.length)
  const rows = Math.ceil(logos.length / length)
  return Array.from({ length: rows }, (_, row) => logos.slice(row * length, (row + 1) * length))
}

function rowLength(count: number): number {
  if (count <= 5 || count % 5 === 0) return 5
  return count % 4 === 0 || count % 4 > count % 5 ? 4 : 5
}
