import { html, nothing, type TemplateResult } from 'lit-html'
import { own } from '../core/own.ts'
import { state } from '../core/state.ts'
import type { LoyaltyCardModel } from './models.ts'

/** The width of a stamp with the room around it, in px. */
const slot = 100

/** The stamps of a card, as one button. */
export function stampGrid(card: LoyaltyCardModel, onTap: () => void): TemplateResult {
  const { stamps, stampsEarned, midpoints } = card
  const drawn = card.getStampsEarnedAsArray().map((entry, at) => {
    const offer = own(midpoints, String(at + 1))
    return html`<span class="stamp ${entry}" aria-hidden="true">
      ${offer ? html`<small>${offer.titleShort}</small>` : at + 1}
    </span>`
  })
  const isReady = card.isReadyForRedeem()
  return html`<button
    class="stamps"
    type="button"
    aria-label=${`${stampsEarned} of ${stamps} stamps${isReady ? ', Redeem' : ''}`}
    style="padding-left: ${insetOf(stamps, state.app_width)}px"
    @click=${onTap}
  >
    ${drawn}${isReady ? html`<span class="stamp"><small>Redeem</small></span>` : nothing}
  </button>`
}

/** Centres a single row, or rows of full slots. Without free room at the sides, a row gets one stamp less. */
export function insetOf(stamps: number, width: number): number {
  const free = stamps * slot <= width ? width - stamps * slot : width % slot
  return free / 2 || slot / 2
}
