import { html, type TemplateResult } from 'lit-html'
import { state } from '../../core/state.ts'
import { Component } from '../../screen/index.ts'
import { Picker, type Columns } from '../../screen/picker.ts'
import { button } from '../../ui/button.ts'
import { localiseText } from '../../ui/localiseText.ts'
import type { ViewedItem } from '../types.ts'
import { adding } from './adding.ts'
import { soldOutText } from './itemList.ts'
import { itemOptions } from './itemOptions.ts'
import { menuItems } from './menuItems.ts'

const most = 50

/** Below the page of a dish: what one costs, how many are wanted, and the way into the cart. */
export class OrderBar extends Component {
  private readonly item: ViewedItem
  private quantity = 1

  constructor(item: ViewedItem) {
    super({ dock: 'bottom', cls: 'menu_order_bar content_footer_bar' })
    this.item = item
    this.draw()
  }

  draw(): void {
    const { item } = this
    const canBeOrdered = state.cart_is_in_app && menuItems.hasPrice(item)
    const price = menuItems.hasPrice(item) ? itemOptions.unitPrice(item) : item.price
    const total = localiseText.getText('tab-menu-item|text|total', { case: 'title' })
    this.setContent(html`
      <div class="menu_item_total">
        ${total}:
        <span class="item_info_price">${menuItems.priceText(price)}</span>
      </div>
      ${menuItems.isSoldOut(item) ? soldOutText() : canBeOrdered ? this.controls() : ''}
    `)
  }

  private controls(): TemplateResult {
    const { quantity } = this
    const text = localiseText.getText('tab-menu-item|button|add to order', { case: 'title' })
    return html`<div class="quantityController">
        ${this.step('decrease', '−', quantity - 1)}
        <button
          type="button"
          class="takeawayItemQuantity"
          aria-label="Quantity: ${quantity}"
          @click=${() => this.pickQuantity()}
        >
          ${quantity}
        </button>
        ${this.step('increase', '+', quantity + 1)}
      </div>
      <button
        type="button"
        class="x-button x-button-normal button button-${button.global.toString()}"
        @click=${() => adding.addItemInInfoView(this.item, quantity)}
      >
        ${text}
      </button>`
  }

  private step(name: 'decrease' | 'increase', sign: string, quantity: number): TemplateResult {
    const isLast = quantity < 1 || quantity > most
    return html`<button
      type="button"
      class="quantityController__${name} ${isLast ? `quantityController__${name}--disabled` : ''}"
      aria-label=${name === 'decrease' ? 'One less' : 'One more'}
      aria-disabled=${isLast}
      @click=${() => isLast || this.setQuantity(quantity)}
    >
      ${sign}
    </button>`
  }

  private setQuantity(quantity: number): void {
    this.quantity = quantity
    this.draw()
  }

  private pickQuantity(): void {
    const data = Array.from({ length: most }, (_, at) => ({ text: String(at + 1), value: at + 1 }))
    const slots = [{ name: 'quantity', title: 'Quantity', data, value: this.quantity }]
    const picker = new Picker({ slots, destroyOnHide: true })
    picker.on('change', (_: unknown, { quantity }: Columns) => this.setQuantity(Number(quantity)))
    picker.show()
  }
}
