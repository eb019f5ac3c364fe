import { html, nothing, type TemplateResult } from 'lit-html'
import { userAddresses, UserAddresses } from '../../addresses/index.ts'
import { readJson } from '../../core/json.ts'
import { isRecord } from '../../core/isRecord.ts'
import { local } from '../../core/local.ts'
import { prices } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { Component, type PanelConfig } from '../../screen/index.ts'
import { navigate } from '../../shell/navigate.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { stateView } from '../../ui/stateView.ts'
import { checkout } from '../checkout/checkout.ts'
import { deliveryArea } from '../checkout/deliveryArea.ts'
import type { FulfilmentType, Offer } from '../types.ts'
import { cart } from './cart.ts'
import { cartFooter } from './cartFooter.ts'
import { cartLines } from './cartLines.ts'
import { cartRow } from './cartRow.ts'
import { fulfilment } from './fulfilment.ts'
import { pricing } from './pricing.ts'
import './cart.css'

const label = localiseText.from('tab-cart|label', { case: 'title' })

/** The cart tab: how the order is served, its lines with what they cost, and the way to the checkout. */
export const cartScreen = {
  createCartPanel(_panelName: string, title: string, tab?: Tab): PanelConfig {
    takeOffers(tab)
    const type = new Component({ dock: 'top', cls: 'panel_fulfilment' })
    const body = new Component({ cls: 'cart_body' })
    const control = new Component({ dock: 'bottom', cls: 'x-toolbar footer_bar checkout_control_bar' })
    const draw = () => {
      const isEmpty = cart.lines.length === 0
      type.setContent(fulfilmentBar())
      body.setContent(isEmpty ? emptyCart() : cartContent())
      control.setContent(controlBar())
      // The bars keep their place while there is nothing to order.
      for (const bar of [type, control]) {
        bar.el.classList.toggle('cart_bar_idle', isEmpty)
        bar.el.inert = isEmpty
      }
    }
    const redraw = onceATurn(() => body.rendered && !body.destroyed && draw())
    cart.events.on('change', redraw)
    body.on('destroy', () => cart.events.off('change', redraw))
    const refresh = () => {
      void deliveryArea.cartLoadDeliveryArea()
      redraw()
    }
    return {
      title,
      cls: 'page takeaway_cart_page',
      scroll: true,
      dockedItems: [type, control],
      items: [body],
      listeners: { render: draw, activate: refresh, show: refresh },
    }
  },

  cartOpenMenu(): false | void {
    const menu = state.json_Tab_buf?.tabs.find((tab) => tab.name === 'menu')
    if (!menu) return false
    navigate.selectTab(menu.tab_id)
  },
}

function takeOffers(tab: Tab | undefined): void {
  if (typeof tab?.op_offer === 'string') cart.specialOffer = readOffer(tab.op_offer)
  const hasOrdered = local.getItem('prev_orders') !== null
  const first = readOffer(tab?.first_offer)
  if (first && hasOrdered) local.keep('first_offer_redeemed', true)
  state.firstOffer = pricing.canUseFirstOffer() && first
}

function readOffer(text: unknown): Offer | false {
  const offer = readJson(text)
  return isRecord(offer) && (offer as unknown as Offer)
}

function fulfilmentBar(): TemplateResult {
  const type = fulfilment.selected()
  return html`<button
    type="button"
    class="cart_fulfilment"
    id="cart_fulfilment"
    @click=${() => fulfilment.show_delivery_mode()}
  >
    <span class="col type">${type && fulfilment.nameOf(type)}</span>
    <span class="col info">${type && infoOf(type)}</span>
  </button>`
}

/** Where the order goes. */
function infoOf(type: FulfilmentType): string {
  if (type === 'collection') return local.getItem('takeaway_location') ?? ''
  if (type === 'tableservice') return fulfilment.table() ?? ''
  const fields = UserAddresses.FIELDS_ADDRESS_ONLY_SHORT
  return stringTools.toTitleCase(userAddresses.getPrimaryAddressString({ fields }))
}

function emptyCart(): TemplateResult {
  return html`<div class="cart_empty_wrapper" id="cart_empty_wrapper">
    ${stateView('empty', { text: 'Your cart is empty.' })}
    <button type="button" class="x-button x-button-normal button" @click=${() => cartScreen.cartOpenMenu()}>
      Open Menu
    </button>
  </div>`
}

function cartContent(): TemplateResult {
  return html`<div id="cart_content">
    <div class="cart_list">
      ${cartLines.getItemsWithQuantities(cart.lines).map((line, at) => cartRow(line, at + 1))}
    </div>
    ${cartFooter()}
  </div>`
}

function controlBar(): TemplateResult {
  const { collection, delivery, tableservice } = fulfilment.enabledTypes()
  return html`
    <div class="cart_summary">
      ${
        collection || tableservice
          ? total('collection', 'Collection', label(collection ? 'collection' : 'table service'))
          : nothing
      }
      ${delivery ? total('delivery', 'Home Delivery', label('delivery')) : nothing}
    </div>
    <button
      type="button"
      class="x-button x-button-normal button"
      id="cart_checkout_button"
      @click=${() => void checkout.onCheckoutOrder()}
    >
      ${localiseText.getText('tab-cart|button|checkout', { case: 'title' })}
    </button>
  `
}

function total(name: 'collection' | 'delivery', orderType: string, type: string): TemplateResult {
  const isChosen = (cart.fulfilment === 'delivery') === (name === 'delivery')
  return html`<div class="cart_summary_${name} ${isChosen ? '' : 'faded'}">
    <span class="summary_title">${label('total for', { case: 'sentence' })} ${type}</span>
    <span class="summary_price">${prices.formatPriceWithSymbol(pricing.getTotaltoPay(orderType))}</span>
  </div>`
}

/** Runs work once after all that runs now, however often it is asked for. */
function onceATurn(work: () => void): () => void {
  let isWaiting = false
  return () => {
    if (isWaiting) return
    isWaiting = true
    queueMicrotask(() => {
      isWaiting = false
      work()
    })
  }
}
