import { html, nothing, type TemplateResult } from 'lit-html'
import { local } from '../../core/local.ts'
import { inCents, prices, readAmount } from '../../core/prices.ts'
import { messageBox } from '../../screen/messageBox.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { cart } from './cart.ts'
import { pricing } from './pricing.ts'
import { ShippingCosts } from './shipping.ts'

const longestNote = 200

const label = localiseText.from('tab-cart|label', { case: 'title' })
const priceText = (amount: number | string) => prices.formatPriceWithSymbol(amount)

/** What the order costs, between the boxes for a tip and for a note. */
export function cartFooter(): TemplateResult {
  return html`
    ${pricing.takesTips() ? inputBox('takeawayTips', formatTip(cart.tip), askForTip) : nothing}
    <div class="cart_list_footer">${priceLines()}</div>
    ${inputBox('takeawayNote', cart.note || label('add note to order'), askForNote)}
  `
}

/** "£4.50 Tip", or the invitation to give one. */
export function formatTip(tip: number | string): string {
  const amount = readAmount(tip) ?? 0
  return amount > 0 ? `${priceText(amount)} ${label('tip')}` : label('add a tip')
}

function priceLines(): (TemplateResult | typeof nothing)[] {
  const offer = pricing.appliedOffer()
  const loyalty = pricing.usedLoyalty()
  const tax = inCents(pricing.calculateSalesTaxFee())
  const isDelivered = cart.fulfilment === 'delivery'
  const collection = isDelivered ? 0 : pricing.getCollectionDiscountInt()
  const { order, shipping } = pricing.getCosts()
  const costs = new ShippingCosts()
  const isFreeLater = costs.hasCost() && costs.hasFreePrice() && Number(order) < Number(costs.free_price)
  return [
    offer
      ? line('special_offer', label('special offer') + offer.desc, priceText(-pricing.offerAmount()))
      : nothing,
    loyalty > 0 ? line('loyalty_discount', label('loyalty discount'), priceText(-loyalty)) : nothing,
    tax > 0 ? line('cart_sales_tax', label('sales tax'), priceText(tax)) : nothing,
    line('cart_total', label('subtotal'), priceText(pricing.getTotaltoPay())),
    collection
      ? line(
          'collection_discount',
          `Collection Discount (${collection}%)`,
          priceText(-pricing.collectionDiscount()),
          true,
        )
      : nothing,
    isDelivered && costs.hasCost() ? line('shipping_cost', label('delivery fee'), shipping, true) : nothing,
    isFreeLater
      ? line(
          'shipping_free_cost',
          `${label('delivery is free over')} ${priceText(costs.free_price_str)}`,
          '',
          true,
        )
      : nothing,
  ]
}

/** What is faded is no part of the subtotal. */
function line(name: string, text: string, amount: string, isFaded = false): TemplateResult {
  return html`<div class="cart_line_item ${name} ${isFaded ? 'faded' : ''}" id=${name}>
    <span>${text}</span><span>${amount}</span>
  </div>`
}

function inputBox(cls: string, text: string, handler: () => void): TemplateResult {
  return html`<button type="button" class="takeawayTextarea" @click=${handler}>
    <span class=${cls}>${text}</span>
  </button>`
}

function askForTip(): void {
  alerts.modalInput({
    label: label('add a tip'),
    value: readAmount(cart.tip) || '',
    callback: (form, field) => {
      cart.tip = Math.max(0, readAmount(field.getValue()) ?? 0)
      local.keep('takeaway_OrderTips', cart.tip)
      cart.changed()
      form.hide()
    },
  })
}

function askForNote(): void {
  const title = localiseText.getText('tab-cart|title|add note to order', { case: 'title' })
  const take = (answer: string, text: string) => {
    if (answer !== 'ok') return
    cart.note = text.trim()
    local.keep('takeaway_OrderNote', cart.note)
    cart.changed()
  }
  messageBox.prompt(title, null, take, {
    cls: 'menu-cart-orderNotePrompt',
    input: { value: cart.note, multiline: true, maxLength: longestNote, placeholder: '>>', focus: true },
  })
}
