import { isRecord } from '../core/isRecord.ts'
import { jsonOf } from '../core/request.ts'
import { state } from '../core/state.ts'
import { classes, Component, Toolbar, type List, type Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { openPage, pageBackground } from '../shell/page.ts'
import { stateView } from '../ui/stateView.ts'
import { basket } from './basket.ts'
import { addButton, productContent } from './productContent.ts'
import { askShop } from './service.ts'
import type { ProductRow, ShopProductDetail } from './types.ts'
import { variants } from './variants.ts'
import { productLists } from './productLists.ts'

/** The page of one product. */
export const productDetails = {
  /** Opens the product of a row, or the choice among its forms. */
  showProductDetails(list: List<ProductRow>, position: number): void {
    const row = list.store.getAt(position)
    if (!row?.SKU) return
    if (row.group !== undefined) {
      state.group_panel_Shopping = openPage(variants.createGroupPanel_Shopping(row.group))
      return
    }
    const { tabData, tabOfProduct: tab } = productLists
    const page = openPage({ tab, title: row.Title, bodyStyle: pageBackground(tabData) })
    state.Panel_ProductDetails = page
    void fill(page, row)
  },
}

async function fill(page: Panel, row: ProductRow): Promise<void> {
  const place = page.add(new Component({ cls: classes.emptyText, content: stateView('loading') }))
  const product = await ask(row)
  if (page.destroyed) return
  if (!product) {
    const retry = () => {
      page.remove(place)
      void fill(page, row)
    }
    place.setContent(stateView('failed', { retry }))
    return
  }
  page.remove(place)
  const [titleBar] = page.docked
  if (titleBar instanceof Toolbar && product.Title) titleBar.setTitle(product.Title)
  page.add(productContent(product))
  // What has no price can't be sold.
  if (state.shopping_basket_is_in_app && product.Price) {
    page.addDocked(addButton(product, () => basket.onAddedToBasket(product)))
  }
  const { Title, SKU, department_id } = product
  Analytics.trackProductItemView(Title, SKU, { department_id })
}

/** What the service knows of the product, at the price and with the stock of its row. */
async function ask({ SKU, Price, RRP, Size, Quantity }: ProductRow): Promise<ShopProductDetail | undefined> {
  const answer = jsonOf(await askShop('GetProductFull', { productcode: SKU }))
  if (!isRecord(answer) || !isRecord(answer.Record)) return undefined
  return { ...(answer.Record as unknown as ShopProductDetail), Price, RRP, Size, Quantity, SKU, note: '' }
}
