import { state } from '../core/state.ts'
import type { List, Panel } from '../screen/index.ts'
import { closePage, createPage } from '../shell/page.ts'
import { basket } from './basket.ts'
import { catalogue } from './catalogue.ts'
import { departmentPage } from './departments.ts'
import { addButton, productContent } from './productContent.ts'
import { productListPage, productLists } from './productLists.ts'
import type { ProductKind } from './productPages.ts'
import type { ShopDepartmentEntry, ShopProductDetail } from './types.ts'
import { rowClass } from '../shell/appearance/values.ts'

/** The pages of the shop each by itself, not yet on show, and their ways back. For patches. */
export const singlePages = {
  createProductDetailsPanel(product: ShopProductDetail): Panel {
    const bar = addButton(product, () => basket.onAddedToBasket(product))
    return createPage({
      tab: productLists.tabOfProduct,
      title: product.Title,
      scroll: true,
      items: [productContent(product)],
      dockedItems: state.shopping_basket_is_in_app ? [bar] : [],
    })
  },

  createProductList: (_list: unknown, name: string, kind: ProductKind, id?: string | number | null): Panel =>
    createPage({ scroll: true, ...productListPage(productLists.tabData, name, kind, id) }),

  /** The departments inside the one at a position. */
  createSubPanelDepartments(
    list: List<ShopDepartmentEntry>,
    position: number,
    children: ShopDepartmentEntry[],
  ): Panel {
    const title = list.store.getAt(position)?.category ?? ''
    return createPage({ scroll: true, ...departmentPage(title, children, productLists.tabData) })
  },

  onBackToDepartments: (page: Panel) => closePage(page),
  onBackToBrands: (page: Panel) => closePage(page),
  onBackToSearch: (page: Panel) => closePage(page),

  createMenuJSON_for_Brand: () =>
    (catalogue.json_BrandsData ?? []).map((category, position) => ({ category, cls: rowClass(position) })),

  createMenuJSON_for_Offer: () =>
    (catalogue.json_OffersData?.Record ?? []).map(({ Name, OfferItems }, position) => ({
      name: Name,
      offerItems: OfferItems,
      offerIconBaseUrl: catalogue.json_OffersData?.Header?.ListingBaseDir,
      cls: rowClass(position),
    })),
}
