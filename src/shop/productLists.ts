import type { Tab } from '../core/types.ts'
import { Panel } from '../screen/index.ts'
import { closePage, type PageConfig } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { openCataloguePage } from './catalogueTab.ts'
import { productDetails } from './productDetails.ts'
import { ProductList, sortButton } from './productList.ts'
import { ProductPages, type ProductKind } from './productPages.ts'
import type { ShopProductPage } from './types.ts'

/** The lists of products that departments, brands and the search open. */
export const productLists = {
  /** The shop tab that was built or used last: products have its background. */
  tabData: undefined as Tab | undefined,
  /** The tab that the open product belongs to: whoever may see its list may see the product. Offers name none. */
  tabOfProduct: undefined as Tab | undefined,
  /** The products of the list that was opened last, as many as it has loaded. */
  json_ProductsData: undefined as ShopProductPage | undefined,

  /** The page of the list that was opened last. */
  listMenuPanel_Products: undefined as Panel | undefined,

  /** Opens the products of a department, of a brand or that words find. Nothing opens without a name. */
  showProductList(
    tab: Tab | undefined,
    _list: unknown,
    name: string,
    kind: ProductKind,
    id?: string | number | null,
  ): void {
    if (!name) return
    productLists.tabData = tab
    productLists.listMenuPanel_Products = openCataloguePage(productListPage(tab, name, kind, id))
  },
}

/** The page with the products of a department, of a brand or that words find. */
export function productListPage(
  tab: Tab | undefined,
  name: string,
  kind: ProductKind,
  id?: string | number | null,
): PageConfig {
  const pages = new ProductPages({ kind, name, id }, (message) =>
    alerts.alert(null, message, () => {
      const page = list.parent
      if (page instanceof Panel && page.isVisible()) closePage(page)
    }),
  )
  productLists.json_ProductsData = pages.data
  const list: ProductList = new ProductList({
    load: (from) => pages.load(from === 0),
    hasMore: () => pages.hasMore,
    onTap: (_, position) => openProduct(list, position, pages.data, tab),
  })
  return { tab, title: name, items: [list], buttons: sortButton(list) }
}

/** Opens a row of a list. The link of a product may have led to other lists since this one was opened. */
export function openProduct(list: ProductList, position: number, products: ShopProductPage, tab?: Tab): void {
  productLists.json_ProductsData = products
  productLists.tabOfProduct = tab
  productDetails.showProductDetails(list, position)
}
