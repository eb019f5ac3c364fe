import { recordsIn } from '../core/isRecord.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { List, PanelConfig } from '../screen/index.ts'
import { openPage } from '../shell/page.ts'
import { catalogue, catalogueEvents } from './catalogue.ts'
import { catalogueList, catalogueTab, renew } from './catalogueTab.ts'
import { ProductList, sortButton } from './productList.ts'
import { offerRow } from './productRows.ts'
import { askShop } from './service.ts'
import type { OfferGroup, ProductRow, ShopProductPage } from './types.ts'
import { openProduct, productLists } from './productLists.ts'

/** The refresh has an address of its own. */
const source = {
  ask: () => askShop('getOffers'),
  take: (answer: unknown) => catalogue.createOffersJSON(answer),
}

interface GroupRow {
  category: string
  group: OfferGroup
}

/** The tab with groups of products on offer. */
export const offers = {
  createOfferPanel(_type: string, title: string, more: 0 | 1, tab: Tab): PanelConfig {
    const list: List<GroupRow> = catalogueList({
      ...source,
      rows: groupRows,
      onTap: ({ group }, position) =>
        // The groups may be others after a refresh of the products.
        offers.showProductListOffer(position, group, () => list.store.load(groupRows() ?? [])),
    })
    return catalogueTab({ tab, title, list, hasTitleBar: !more })
  },

  /** Opens the products of the group at a position. */
  showProductListOffer(position: number, group = groupAt(position), onClose?: () => void): void {
    if (!group) return
    let shown: OfferGroup | undefined
    let isLate = false
    const products: ShopProductPage = { Products: [] }
    productLists.json_ProductsData = products
    const list: ProductList = new ProductList({
      async load() {
        if (shown && !isLate && !(await renew({ ...source, rows: groupRows }))) return undefined
        isLate = false
        shown = shown ? (groupAt(position) ?? shown) : group
        return rowsOf(shown, products)
      },
      onTap: (_, at) => openProduct(list, at, products),
    })
    // Products are sold at the price of their row.
    const follow = () => {
      isLate = true
      void list.load()
    }
    catalogueEvents.on('late', follow)
    list.on('destroy', () => catalogueEvents.off('late', follow))
    const buttons = sortButton(list)
    state.active_panel_Shopping = openPage({ title: group.Name, items: [list], buttons, onClose })
  },
}

function groupRows(): GroupRow[] | undefined {
  return catalogue.json_OffersData?.Record.map((group) => ({ category: group.Name, group }))
}

function groupAt(position: number): OfferGroup | undefined {
  return catalogue.json_OffersData?.Record[position]
}

/** The rows of a group, whose products become those of the list. */
function rowsOf({ OfferItems }: OfferGroup, products: ShopProductPage): ProductRow[] {
  const pictures = catalogue.json_OffersData?.Header?.ListingBaseDir || settings.shopping_listing_base_url
  Object.assign(products, { Products: recordsIn(OfferItems), ListingBaseDir: pictures })
  return products.Products.map((product, at) => offerRow(product, at, pictures))
}
