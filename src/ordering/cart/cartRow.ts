import { html, nothing, type TemplateResult } from 'lit-html'
import { prices, readAmount } from '../../core/prices.ts'
import { alerts } from '../../ui/alerts.ts'
import { feedHtml, ownerHtml } from '../../ui/ownerHtml.ts'
import type { CartItem } from '../types.ts'
import { cartLines } from './cartLines.ts'
import { lineIdentity, numberedGroups, plain } from './lineIdentity.ts'
import { lineNote } from './lineNote.ts'

/** From this number on a tap on "remove" may mean one or all. */
const many = 25

/** All equal lines of the cart, shown as one. */
export function cartRow(line: CartItem, position: number): TemplateResult {
  const { name, quantity = 1, ordered_price: price, note } = line
  const { selectedOptions } = lineNote.parseNotes(note, line)
  const options =
    selectedOptions.length > 0 ? numberedGroups(selectedOptions) : lineIdentity.formatOptionsCart(line)
  const ownWords = lineNote.ownWords(note)
  return html`<div class="cart_item_row">
    <div class="cart_item_info">
      <h3>${ownerHtml(name)}</h3>
      ${options ? html`<p class="cart_item_options">${feedHtml(options)}</p>` : nothing}
      ${ownWords ? html`<p id="itemnote-${position}">Note: ${ownWords}</p>` : nothing}
      ${quantity > 1 ? html`<p class="cart_item_quantity">x${quantity}</p>` : nothing}
    </div>
    <div class="cart_item_price">${prices.formatPriceWithSymbol((readAmount(price) ?? 0) * quantity)}</div>
    <div class="cart_item_info_button_tray">
      ${iconButton('cart_note_button', `Note for ${plain(name)}`, () => cartLines.addNoteToCart(line))}
      ${iconButton('cart_remove_button', `Remove ${plain(name)}`, () => remove(line, quantity))}
    </div>
  </div>`
}

function iconButton(cls: string, name: string, handler: () => void): TemplateResult {
  return html`<button type="button" class="cart_icon_button" aria-label=${name} @click=${handler}>
    <span class=${cls}></span>
  </button>`
}

function remove(line: CartItem, quantity: number): void {
  if (quantity < many) {
    cartLines.removeFromCart(line)
    return
  }
  new alerts.MessageBox({
    title: 'Remove Item',
    message: `Are you sure you want to remove ${line.name}.`,
    buttons: [
      { text: 'Remove 1', itemId: 'one' },
      { text: 'Remove All', itemId: 'all' },
      alerts.MessageBox.B_CANCEL,
    ],
    callback: (answer) => {
      if (answer === 'one') cartLines.removeFromCart(line)
      if (answer === 'all') cartLines.removeManyFromCart(line, quantity)
    },
  })
}
