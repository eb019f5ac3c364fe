import { html, nothing, type TemplateResult } from 'lit-html'
import { clearPicture } from './hidePicture.ts'

interface ListRow {
  /** A class for the owner's styles. */
  cls?: string | undefined
  title: string | TemplateResult
  /** A second, quieter line. */
  text?: string | TemplateResult | undefined
  /** The address of a picture, or markup. */
  icon?: string | TemplateResult | undefined
  /** Stands at the end: a price, a date, a button. */
  aside?: string | TemplateResult | undefined
}

/**
 * The usual look of a row in a list.
 *
 *     listRow({ title: 'Bread for beginners', text: 'Saturday, 10:00', aside: prices.formatPriceWithSymbol(45) })
 */
export function listRow({ cls, title, text, icon, aside }: ListRow): TemplateResult {
  return html`<div class="row ${cls ?? ''}">
    ${icon ? rowIcon(icon) : nothing}
    <div class="row-text">
      <div class="row-title">${title}</div>
      ${text ? html`<div class="row-note">${text}</div>` : nothing}
    </div>
    ${aside ? html`<div class="row-aside">${aside}</div>` : nothing}
  </div>`
}

function rowIcon(icon: string | TemplateResult): TemplateResult {
  if (typeof icon !== 'string') return html`<div class="row-icon" @error=${clearPicture}>${icon}</div>`
  return html`<img class="row-icon" src=${icon} alt="" @error=${clearPicture} />`
}
