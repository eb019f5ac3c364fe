import { html, nothing } from 'lit-html'
import { prices } from '../core/prices.ts'
import { Component, List, Store } from '../screen/index.ts'
import { pageBackground, type PageConfig } from '../shell/page.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { productDetails } from './productDetails.ts'
import { productPicture } from './productList.ts'
import { pictureOf, priceOf } from './productRows.ts'
import type { ProductRow, ShopProduct, ShopProductVariant } from './types.ts'
import { productLists } from './productLists.ts'

/** The page of a product that is sold in several forms: each leads to a page of its own. */
export const variants = {
  /** For the product at a position of `productLists.json_ProductsData`. */
  createGroupPanel_Shopping(position: number): PageConfig {
    const { Products = [], ListingBaseDir } = productLists.json_ProductsData ?? {}
    const product = Products[position] ?? { Title: '' }
    const all = product.Multi ?? []
    const rows = all.map((variant) => variantRow(product, variant, ListingBaseDir ?? ''))
    const list: List<ProductRow> = new List<ProductRow>({
      cls: 'oddevenlist leads-on shop_products',
      store: new Store(rows),
      row: (row, at) => drawRow(row, all[at]),
      onTap: (_, at) => productDetails.showProductDetails(list, at),
    })
    return {
      tab: productLists.tabOfProduct,
      title: product.Title,
      bodyStyle: pageBackground(productLists.tabData),
      items: [new Component({ cls: 'shop_group', content: introduction(product) }), list],
    }
  },
}

function variantRow({ Title }: ShopProduct, variant: ShopProductVariant, pictures: string): ProductRow {
  const { SKU, Price, RRP, Quantity, Size } = variant
  return {
    Title,
    Quantity,
    Size,
    SKU: String(SKU ?? ''),
    Price: priceOf(Price),
    RRP: priceOf(RRP),
    Image: pictureOf(variant, pictures),
  }
}

function introduction({ Brand, Description, Bullets }: ShopProduct) {
  return html`
    ${Brand ? html`<p class="shop_row_brand">${Brand}</p>` : nothing}
    <div>${ownerHtml(Description)}</div>
    ${
      Bullets?.length
        ? html`<ul>
            ${Bullets.map((bullet) => html`<li>${bullet}</li>`)}
          </ul>`
        : nothing
    }
  `
}

function drawRow({ Image, Price, RRP, Size }: ProductRow, variant: ShopProductVariant | undefined) {
  const lines = [
    ['Colour', variant?.Colour],
    ['RRP', RRP && prices.formatPriceWithSymbol(RRP)],
    ['Price', Price && prices.formatPriceWithSymbol(Price)],
    ['Size', Size],
    ['Lead Time', variant?.LeadTime],
  ]
  return html`<div class="row shop_row">
    ${productPicture(Image)}
    <div class="shop_row_text">
      ${lines.map(([label, value]) => (value ? html`<div>${label}: ${value}</div>` : nothing))}
    </div>
  </div>`
}
