import { html, nothing, type TemplateResult } from 'lit-html'
import { prices } from '../core/prices.ts'
import { ActionSheet } from '../screen/actionSheet.ts'
import type { Item } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { LoadedList, type LoadedListConfig } from '../ui/loadedList.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { orders } from './productRows.ts'
import type { ProductRow } from './types.ts'

/** A list of products, which the user can sort. Rows that come later take their places in the chosen order. */
export class ProductList extends LoadedList<ProductRow> {
  /** As they came. */
  private loaded: readonly ProductRow[] = []
  private order: string | undefined

  constructor({ load, ...config }: Omit<LoadedListConfig<ProductRow>, 'row'>) {
    super({
      cls: 'oddevenlist leads-on shop_products',
      rowCls: () => 'menu_product_item',
      row: drawRow,
      ...config,
      load: async (from) => {
        const rows = await load(from)
        if (rows) this.loaded = from === 0 ? rows : [...this.loaded, ...rows]
        productSorting.json_ProductMenu = this.loaded
        return rows && from === 0 ? this.sorted(rows) : rows
      },
    })
    this.store.follow((change) => {
      if (change === 'added' && this.order) this.store.load(this.sorted(this.loaded))
    })
  }

  /** Equal rows keep the order that they have on the screen. */
  sortBy(order: string): void {
    this.order = order
    this.store.load(this.sorted(this.store.all()))
    this.getRow(0)?.scrollIntoView()
  }

  private sorted(rows: readonly ProductRow[]): readonly ProductRow[] {
    return this.order ? [...rows].sort(orders[this.order]) : rows
  }
}

export const productSorting = {
  /** The rows of the list that was loaded last. */
  json_ProductMenu: [] as readonly ProductRow[],

  onSortProduct(list: ProductList): void {
    const choices = Object.keys(orders).map((text) => ({ text, handler: () => list.sortBy(text) }))
    new ActionSheet({ label: 'Sort', buttons: [...choices, { text: 'Cancel' }] }).show()
  },
}

/** The title-bar button of a list of products. */
export function sortButton(list: ProductList): Item[] {
  const handler = () => productSorting.onSortProduct(list)
  return [{ xtype: 'spacer' }, button.createHeaderConfig({ text: 'Sort', handler })]
}

function drawRow({ Title, Brand, Description, Price, Image, isSoldOut }: ProductRow): TemplateResult {
  return html`<div class="row shop_row">
    ${productPicture(Image)}
    <div class="shop_row_text">
      <div class="shop_row_head">
        <span class="shop_row_title">${Title}</span>
        ${Price ? html`<span class="shop_price">${prices.formatPriceWithSymbol(Price)}</span>` : nothing}
      </div>
      ${Brand ? html`<div class="shop_row_brand">${Brand}</div>` : nothing}
      <div class="description">${ownerHtml(Description)}</div>
      ${isSoldOut ? html`<div class="shop_sold_out">Out of stock</div>` : nothing}
    </div>
  </div>`
}

/** Its place stays free when it can't be had. */
export function productPicture(address: string | null | undefined): TemplateResult {
  const hide = ({ target }: Event) => (target as HTMLElement).removeAttribute('src')
  return html`<span class="shop_picture">
    ${address ? html`<img src=${address} alt="" loading="lazy" @error=${hide} />` : nothing}
  </span>`
}
