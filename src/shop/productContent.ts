import { html, nothing, type TemplateResult } from 'lit-html'
import { prices, readAmount } from '../core/prices.ts'
import { settings } from '../core/settings.ts'
import { Button, Component, Panel, SelectField, type Item } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { ImageViewer } from '../ui/imageViewer.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { videoPlaceholder } from '../ui/videoPlaceholder.ts'
import { offeredOptions, priceWith } from './options.ts'
import { reachable } from './productRows.ts'
import type { ShopOptionGroup, ShopProductDetail } from './types.ts'

/** All that the page of a product shows. What the user chooses there changes the options and the price of the record. */
export function productContent(product: ShopProductDetail): Panel {
  const { Price: basePrice, options } = product
  const price = new Component({ cls: 'shop_product_prices' })
  const groups = Array.isArray(options) ? offeredOptions(options) : []
  product.options = groups
  const showPrice = () => {
    if (basePrice) product.Price = priceWith(basePrice, groups)
    price.setContent(priceLines(product))
  }
  showPrice()
  return new Panel({
    cls: 'shop_product',
    items: [
      ...pictures(product),
      new Component({ cls: 'shop_product_title', content: product.Title }, 'h2'),
      price,
      ...groups.map((group, position) => optionField(group, position, showPrice)),
      new Component({ cls: 'shop_product_details', content: details(product) }),
    ],
  })
}

export function addButton({ StockLevel }: ShopProductDetail, handler: () => void): Item {
  const text = readAmount(StockLevel) === 0 ? 'OUT OF STOCK' : 'ADD TO BASKET'
  const item = new Button(button.createConfig({ text, handler }))
  return { dock: 'bottom', cls: 'shop_add_bar content_footer_bar', items: [item] }
}

/** Across the page; a tap shows them whole. */
function pictures({ Images, ImageURL, OfferIconURL, Title }: ShopProductDetail): Item[] {
  const own = Array.isArray(Images) ? Images.filter(Boolean) : []
  const addresses = own.length > 0 || !ImageURL ? own : [ImageURL]
  if (addresses.length === 0) return []
  const { carousel } = new ImageViewer({ images: addresses.map((address) => ({ url: reachable(address) })) })
  carousel.el.setAttribute('aria-label', Title)
  const badge = OfferIconURL ? html`<img src=${reachable(OfferIconURL)} alt="Offer" />` : ''
  return [
    new Panel({
      cls: 'shop_pictures',
      items: [carousel, new Component({ cls: 'shop_badge', content: badge })],
    }),
  ]
}

function priceLines({ RRP, Price }: ShopProductDetail): TemplateResult {
  return html`
    ${RRP ? html`<span>RRP: <s>${prices.formatPriceWithSymbol(RRP)}</s></span>` : nothing}
    ${Price ? html`<span>Price: <strong>${prices.formatPriceWithSymbol(Price)}</strong></span>` : nothing}
  `
}

function optionField(group: ShopOptionGroup, position: number, onChange: () => void): Item {
  const field = new SelectField({
    name: `option_${position}`,
    label: `${group.label}:`,
    options: group.items.map(({ name, price }, value) => ({
      value,
      text: readAmount(price) ? `${name} (${prices.formatPriceWithSymbol(price)})` : name,
    })),
  })
  field.on('change', (_: unknown, selected: number) => {
    group.selected = selected
    onChange()
  })
  return field
}

function details({
  Size,
  ProductCode,
  LeadTime,
  VideoURL,
  HtmlDescription,
}: ShopProductDetail): TemplateResult {
  const facts = [
    ['Size', Size],
    ['Product Code', ProductCode],
    ['Lead Time', LeadTime],
  ]
  return html`
    ${facts.map(([name, value]) => (value ? html`<div>${name}: ${value}</div>` : nothing))}
    ${VideoURL ? videoOf(VideoURL) : nothing}
    ${HtmlDescription ? html`<div class="shop_description">${ownerHtml(HtmlDescription)}</div>` : nothing}
  `
}

function videoOf(id: string): TemplateResult {
  return videoPlaceholder({
    id,
    address: `https://www.${settings.youtubeHost}/watch?v=${id}`,
    picture: `${settings.youtubeThumbnailHost}/vi/${id}/0.jpg`,
  })
}
