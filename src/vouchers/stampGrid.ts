import { html, type TemplateResult } from 'lit-html'
import { own } from '../core/own.ts'
import { state } from '../core/state.ts'
import type { LoyaltyCardModel } from './models.ts'

/** The width of a stamp with the room around it, in px. */
const slot = 100

/** The stamps of a card, as one button. */
export function stampGrid(card: LoyaltyCardModel, onTap: () => void): TemplateResult {
  const { stamps, stampsEarned, midpoints } = card
  const drawn = card
    .getStampsEarnedAsArray()
    .map((entry, at): { cls: string; text: string; isSmall: boolean } => {
      const offer = own(midpoints, String(at + 1))
      return { cls: entry, text: offer?.titleShort ?? String(at + 1), isSmall: Boolean(offer) }
    })
  if (card.isReadyForRedeem()) drawn.push({ cls: '', text: 'Redeem', isSmall: true })
  return html`<button
    class="stamps"
    type="button"
    aria-label=${`${stampsEarned} of ${stamps} stamps: ${drawn.map(({ text }) => text).join(' ')}`}
    style="padding-left: ${insetOf(stamps, state.app_width)}px"
    @click=${onTap}
  >
    ${drawn.map(
      ({ cls, text, isSmall }) =>
        html`<span class="stamp ${cls}"> ${isSmall ? html`<small>${text}</small>` : text} </span>`,
    )}
  </button>`
}

/** Centres a single row, or rows of full slots. Without free room at the sides, a row gets one stamp less. */
export function insetOf(stamps: number, width: number): number {
  const free = stamps * slot <= width ? width - stamps * slot : width % slot
  return free / 2 || slot / 2
}
