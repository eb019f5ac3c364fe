import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { stringTools } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { List, Store, type ListConfig, type Panel, type PanelConfig } from '../../screen/index.ts'
import { Analytics } from '../../services/analytics.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { openPage, pageBackground } from '../../shell/page.ts'
import { listRow } from '../../ui/listRow.ts'
import { LoadedList } from '../../ui/loadedList.ts'
import { stateView } from '../../ui/stateView.ts'
import { menuData } from '../menuData.ts'
import type { MenuCategory, MenuItem } from '../types.ts'
import { followCart, isFirstTap, itemRows } from './itemList.ts'
import { menuItems, type Place } from './menuItems.ts'
import { chosenLocation, locationsOf } from './chosenLocation.ts'
import { menuLocations } from './menuLocations.ts'
import './menu.css'

type Subcategory = NonNullable<MenuCategory['subcategory']>[number]

const decode = (text: string) => stringTools.decodeSpecialHtml(text)

/** The menu: all dishes of a small one on one page, else categories that lead to them. */
export const menuScreen = {
  createMenuPanel(
    type: string,
    title: string,
    tab = dispatch.findTab(state.json_TabInfo?.tabs, type, title),
  ): PanelConfig {
    const isLong = (state.json_MenuInfo?.length ?? 0) > settings.Limit_MenuItem_OnePage
    const { list, showLocation } = isLong ? categories(tab) : allItems(tab)
    const locations = locationsOf(tab)
    return {
      title,
      cls: 'page menu_page_panel',
      bodyStyle: pageBackground(tab),
      scroll: true,
      dockedItems: locations.length > 0 ? [menuLocations.getLocationSelector(locations, showLocation)] : [],
      items: [list],
      listeners: { show: () => menuLocations.comeOnShow(locations) },
    }
  },
}

/** A list of the menu, and what shows the dishes of another location in it. */
interface MenuList<T extends object> {
  list: List<T>
  showLocation: () => void
}

function allItems(tab: Tab | undefined): MenuList<MenuItem> {
  const rows = (location: string | undefined) => menuItems.byCategory(location)
  const groupBy = ({ category }: MenuItem) => decode(category)
  const menu = menuList(tab, rows, { ...itemRows(tab), groupBy })
  followCart(menu.list)
  return menu
}

function categories(tab: Tab | undefined): MenuList<MenuCategory> {
  const rows = (location: string | undefined) =>
    (menuData.json_MenuCategory = menuData.categoriesOf(false, menuItems.at(location), location))
  const open = (category: MenuCategory) => openCategory(category, tab)
  return menuList(
    tab,
    rows,
    categoryRows(({ category }) => category, open),
  )
}

function openCategory({ category, subcategory }: MenuCategory, tab: Tab | undefined): void {
  Analytics.trackMenuCategoryView(category)
  state.sub_menu_panel[category] = subcategory
    ? openPage({ tab, cls: 'sub_menu', title: decode(category), items: [subcategories(category, tab).list] })
    : openItems({ category }, tab)
}

function subcategories(category: string, tab: Tab | undefined): MenuList<Subcategory> {
  const rows = (location: string | undefined) =>
    menuData.categoriesOf(true, menuItems.at(location), location).find((one) => one.category === category)
      ?.subcategory ?? []
  const open = ({ subcategory }: Subcategory) => {
    Analytics.trackMenuCategoryView(subcategory || category)
    state.sub_category_menu_panel = openItems({ category, subcategory: subcategory ?? null }, tab)
  }
  // Dishes may stand in a category beside those of its subcategories.
  return menuList(
    tab,
    rows,
    categoryRows(({ subcategory }) => subcategory || category, open),
  )
}

function openItems(place: Place, tab: Tab | undefined): Panel {
  const store = new Store(menuItems.inside(place, chosenLocation.idFor(tab)))
  const list = new List<MenuItem>({ ...itemRows(tab), store })
  followCart(list)
  return openPage({ tab, cls: 'sub_menu', title: decode(place.subcategory || place.category), items: [list] })
}

/** A list of what the chosen location has, as the start has brought it. A pull fetches the menu anew. */
function menuList<T extends object>(
  tab: Tab | undefined,
  rowsAt: (location: string | undefined) => readonly T[],
  config: ListConfig<T>,
): MenuList<T> {
  const rowsHere = () => rowsAt(chosenLocation.idFor(tab))
  let isOnShow = false
  const list = new LoadedList<T>({
    isPublic: true,
    ...config,
    async load() {
      // Awaited in any case: a link that has opened the menu chooses the location right after that.
      await (isOnShow || !state.json_MenuInfo ? menuData.getJsonMenuInfo() : undefined)
      isOnShow = state.json_MenuInfo !== undefined
      return isOnShow ? rowsHere() : undefined
    },
  })
  return { list, showLocation: () => list.store.load(rowsHere()) }
}

/** Rows that lead to a part of the menu. */
function categoryRows<T extends object>(
  nameOf: (record: T) => string,
  open: (record: T) => void,
): ListConfig<T> {
  return {
    cls: 'oddevenlist menu_list leads-on',
    rowCls: () => 'menu_category',
    row: (record) => listRow({ title: decode(nameOf(record)) }),
    emptyText: stateView('empty'),
    onTap: (record) => isFirstTap() && open(record),
  }
}
