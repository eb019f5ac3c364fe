import { withPhone } from '../core/device.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { List, Store, type PanelConfig } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { lowerStrip } from '../shell/appearance/backgrounds.ts'
import { contentHooks } from '../shell/contentActions.ts'
import type { PageConfig } from '../shell/page.ts'
import { aboutButton, catalogueList, catalogueTab, nameRows, openCataloguePage } from './catalogueTab.ts'
import { catalogue } from './catalogue.ts'
import { productLists } from './productLists.ts'
import { askShop } from './service.ts'
import type { ShopDepartmentEntry } from './types.ts'

/** Begins the description of a department that is a page of the shop's web site; its id follows. */
const linkMark = 'LINK'

/** The tab with the tree of departments. */
export const departments = {
  createDepartmentsPanel(_type: string, title: string, _more: 0 | 1, tab: Tab): PanelConfig {
    productLists.tabData = tab
    const list: List<ShopDepartmentEntry> = catalogueList({
      rows: () =>
        catalogue.json_DepartmentsData ? catalogue.createMainMenuJSON_for_Departments() : undefined,
      ask: () => askShop('GetCategories', { short: 'short' }, { appcode: settings.appcode }),
      take: (answer) => catalogue.createDepartmentsJSON(answer),
      onTap: (_, position) => departments.showSubMenu_for_Departments(list, position, tab),
    })
    return catalogueTab({ tab, title, list })
  },

  /** Opens the department at a position: the level below, its products or its web page. */
  showSubMenu_for_Departments(list: List<ShopDepartmentEntry>, position: number, tab: Tab | undefined): void {
    const entry = list.store.getAt(position)
    if (!entry) return
    const { category, children, ID, department_parent_id } = entry
    Analytics.trackDepartmentView(category, ID, department_parent_id)
    const page = !children && pageOf(entry)
    if (children) openCataloguePage(departmentPage(category, children, tab))
    else if (page) withPhone(() => contentHooks.openChildBrowser(`${page}&pid=${state.device_uuid}`))
    else productLists.showProductList(tab, list, category, 'dept', ID)
  },
}

/** The page with one level of the tree. */
export function departmentPage(
  title: string,
  entries: ShopDepartmentEntry[],
  tab: Tab | undefined,
): PageConfig {
  const list: List<ShopDepartmentEntry> = new List<ShopDepartmentEntry>({
    ...nameRows,
    store: new Store(entries),
    onTap: (_, position) => departments.showSubMenu_for_Departments(list, position, tab),
  })
  return { tab, title, items: [list], buttons: aboutButton(), dockedItems: lowerStrip() }
}

/** The address of the web page that stands for a department, if one does; it lacks whose phone asks. */
function pageOf({ Description, Furl }: ShopDepartmentEntry): string | undefined {
  const site = catalogue.siteAddress()
  // A description such as "2024" may come as a number.
  const text = String(Description)
  if (!site || !Furl || !text.startsWith(linkMark)) return undefined
  return `${site}${Furl}?id=${text.slice(linkMark.length)}`
}
