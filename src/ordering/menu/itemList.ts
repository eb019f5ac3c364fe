import { html, nothing, type TemplateResult } from 'lit-html'
import { state } from '../../core/state.ts'
import { debounce } from '../../core/tools/debounce.ts'
import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import type { List, ListConfig } from '../../screen/index.ts'
import { hidePicture } from '../../ui/hidePicture.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { stateView } from '../../ui/stateView.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import type { MenuItem } from '../types.ts'
import { adding } from './adding.ts'
import { itemOptions } from './itemOptions.ts'
import { itemPage } from './itemPage.ts'
import { menuItems } from './menuItems.ts'

const text = localiseText.from('tab-menu|text', { case: 'title' })

/** How a list shows dishes, and what taps on them do. */
export function itemRows(tab: Tab | undefined): ListConfig<MenuItem> {
  const open = (item: MenuItem) => {
    if (isFirstTap()) itemPage.viewItemInfo(item, tab)
  }
  const add = (item: MenuItem) => {
    if (itemOptions.hasOptions(item)) open(item)
    adding.addItem(item.id)
  }
  return {
    cls: 'oddevenlist menu_list',
    rowCls: () => 'menu_product_item',
    row: (item) => itemRow(item, () => add(item)),
    emptyText: stateView('empty'),
    onTap: open,
  }
}

/** Keeps the marks of dishes that are in the cart up to date. */
export function followCart(list: List<MenuItem>): void {
  const idsInCart = () => new Set(cart.lines.map(({ id }) => String(id)))
  let before = idsInCart()
  const redraw = () => {
    const now = idsInCart()
    list.store.each((item) => {
      const id = String(item.id)
      if (now.has(id) !== before.has(id)) list.store.update(item)
    })
    before = now
  }
  cart.events.on('change', redraw)
  list.on('destroy', () => cart.events.off('change', redraw))
}

/** The second of two quick taps on a row would meet the page that the first has opened. */
export function isFirstTap(): boolean {
  return !debounce.shouldPrevent('menu_row', { debounceMs: 600 })
}

export function soldOutText(): TemplateResult {
  return html`<span class="menu_sold_out">${text('out of stock')}</span>`
}

function itemRow(item: MenuItem, onAdd: () => void): TemplateResult {
  const { id, name, price } = item
  const picture = menuItems.picture(item, 75)
  const description = menuItems.description(item)
  const isSoldOut = menuItems.isSoldOut(item)
  return html`<div class="product_description">
    ${picture ? html`<img class="menu_item_picture" src=${picture} alt="" loading="lazy" @error=${hidePicture} />` : nothing}
    <div class="menu_item_text">
      <div class="menu_item_name">${ownerHtml(name)}</div>
      ${description ? html`<div class="description">${ownerHtml(description)}</div>` : nothing}
      <div class="menu_item_price">
        <span>${menuItems.priceText(price)}</span>
        ${isSoldOut ? soldOutText() : nothing} ${cartLines.isItemAdded(id) ? addedMark(id) : nothing}
      </div>
    </div>
    ${state.cart_is_in_app && !isSoldOut && menuItems.hasPrice(item) ? addButton(name, onAdd) : nothing}
  </div>`
}

function addedMark(id: string | number): TemplateResult {
  return html`<span class="menu_added_mark" id="menu_added_mark_${id}">${text('added to order')}</span>`
}

function addButton(name: string, onAdd: () => void): TemplateResult {
  const label = `Add ${stringTools.decodeSpecialHtml(name)}`
  return html`<button type="button" class="menu_add_button" aria-label=${label} @click=${onAdd}></button>`
}
