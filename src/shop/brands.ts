import { settings } from '../core/settings.ts'
import type { Tab } from '../core/types.ts'
import type { List, PanelConfig } from '../screen/index.ts'
import { catalogue } from './catalogue.ts'
import { catalogueList, catalogueTab } from './catalogueTab.ts'
import { productLists } from './productLists.ts'
import { askShop } from './service.ts'

/** The tab with the names of the brands. */
export const brands = {
  createBrandsPanel(_type: string, title: string, more: 0 | 1, tab: Tab): PanelConfig {
    productLists.tabData = tab
    const list: List<{ category: string }> = catalogueList({
      rows: () => catalogue.json_BrandsData?.map((category) => ({ category })),
      ask: () => askShop('GetBrands', {}, { appcode: settings.appcode }),
      take: (answer) => catalogue.createBrandsJSON(answer),
      onTap: ({ category }) => productLists.showProductList(tab, list, category, 'brand'),
    })
    return catalogueTab({ tab, title, list, hasTitleBar: !more })
  },
}
