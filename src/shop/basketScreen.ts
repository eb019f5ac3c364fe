import { html, nothing, type TemplateResult } from 'lit-html'
import { prices } from '../core/prices.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { shipping } from '../ordering/index.ts'
import { Button, Component, type Item, type PanelConfig } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { stateView } from '../ui/stateView.ts'
import { basket, basketEvents } from './basket.ts'
import { basketPrices } from './basketPrices.ts'
import { checkout } from './checkout.ts'
import { paymentMethods } from './paymentMethods.ts'
import { productPicture } from './productList.ts'
import { reachable } from './productRows.ts'
import type { ShopBasketRow } from './types.ts'

const emptyText = 'No Items Added To Basket'

/** The basket tab: a row for each unit, what they cost, and the way to the checkout. */
export const basketScreen = {
  /** The rows of the tab built last. */
  list_products_basket: undefined as Component | undefined,

  createBasketPanel(_name: string, title: string, _more: 0 | 1, tab: Tab): PanelConfig {
    paymentMethods.useGatewayOf(tab)
    const rows = new Component({ cls: 'shop_basket' })
    basketScreen.list_products_basket = rows
    const totals = new Component({ cls: 'shop_totals' })
    const draw = () => {
      const all = state.json_ProductAdded_forShopping
      rows.setContent(all.length > 0 ? html`${all.map(drawRow)}` : stateView('empty', { text: emptyText }))
      totals.setContent(drawTotals())
    }
    draw()
    follow(rows, draw)
    const buy = new Button(
      button.createConfig({ text: 'Checkout', handler: () => void checkout.onCheckout() }),
    )
    return {
      title,
      scroll: true,
      bodyStyle: pageBackground(tab, 'cover'),
      items: [rows],
      dockedItems: [
        { dock: 'bottom', cls: 'shop_checkout_bar content_footer_bar', layout: 'hbox', items: [totals, buy] },
      ],
    }
  },

  /** The buttons of its title bar. Editing is either begun or ended with one of the last two. */
  titleButtons(tab: Tab | undefined): Item[] {
    return [
      { xtype: 'spacer' },
      titleButton(tab, 'Clear', () => basket.shop_basket_empty()),
      titleButton(tab, 'Edit', () => basket.onBesketEdit(), false),
      titleButton(tab, 'Done', () => basket.onBesketDone(), true),
    ]
  },
}

/** Calls after each change of the basket, as long as the component lives. */
function follow(component: Component, update: () => void): void {
  basketEvents.on('change', update)
  component.on('destroy', () => basketEvents.off('change', update))
}

/** `inEditMode` says when it shows; always when missing. */
function titleButton(tab: Tab | undefined, text: string, handler: () => void, inEditMode?: boolean): Item {
  const render = (self: Component) => {
    const update = () => self.setHidden(basket.isEditing !== inEditMode)
    update()
    follow(self, update)
  }
  return button.createHeaderConfig({
    text,
    handler,
    tab_json: tab,
    vl_button_type: text.toLowerCase(),
    cls: `btn_Basket_${text}`,
    ...(inEditMode !== undefined && { listeners: { render } }),
  })
}

function drawRow(row: ShopBasketRow): TemplateResult {
  const { Title, Price, Images, ImageURL, ProductCode, HtmlDescription, note } = row
  const remove = html`<button
    type="button"
    class="shop_remove"
    aria-label="Remove ${Title}"
    @click=${() => basket.takeOut([row])}
  ></button>`
  return html`<div class="shop_row shop_basket_row">
    ${productPicture(reachable(ImageURL || Images?.[0] || ''))}
    <div class="shop_row_text">
      <div class="shop_row_head">
        <span class="shop_row_title">${Title}</span>
        <span class="shop_price">${prices.formatPriceWithSymbol(Price)}</span>
      </div>
      ${ProductCode ? html`<div>${ProductCode}</div>` : nothing}
      ${note ? html`<div class="shop_note">${note}</div>` : nothing}
      ${HtmlDescription ? html`<div class="description">${ownerHtml(HtmlDescription)}</div>` : nothing}
    </div>
    ${basket.isEditing ? remove : nothing}
  </div>`
}

function drawTotals(): TemplateResult {
  const count = state.json_ProductAdded_forShopping.length
  const value = basketPrices.itemsValue()
  const fee = basketPrices.shippingFee()
  const cost = basketPrices.shippingCost()
  const shippingText = fee || count === 0 ? prices.formatPriceWithSymbol(cost) : 'Free'
  return html`
    <div>${count} item(s)</div>
    ${
      cost > 0 && shipping.hasShippingCost()
        ? html`<div>Price: ${prices.formatPriceWithSymbol(value)}</div>
            <div>Shipping Fee: ${shippingText}</div>`
        : nothing
    }
    <div class="shop_total">Total: ${prices.formatPriceWithSymbol(count > 0 ? value + fee : 0)}</div>
  `
}
