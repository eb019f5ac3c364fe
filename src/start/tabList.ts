import { settings } from '../core/settings.ts'
import { local } from '../core/local.ts'
import { logoutEntry } from '../shell/logoutEntry.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { isTopLevel } from '../core/tabs.ts'
import type { Tab, TabList } from '../core/types.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { localiseText } from '../ui/localiseText.ts'

/** Makes the navigation out of the flat list that the service sends: bar tabs, the more list, children in `pages`. */
export const tabList = {
  arrange(list: TabList): TabList {
    const app = (state.app.tabs ??= {})
    const limit = state.app.appearance?.get_tab_limit() ?? 5
    app.hasMore = false

    const isLocked = tabList.hasLock(list.tabs)
    const hasFavourites = tabList.findType(list.tabs, 'directoryFavourites') !== false
    const topLevel = list.tabs.filter((tab) => String(tab.tab_parent_id) === '0')
    const count = topLevel.length + (isLocked ? 1 : 0)
    const home = list.tabs.findLast((tab) => tab.name === 'index' && isTopLevel(tab)) ?? list.tabs[0]
    tabList.addPreferences()
    const barLimit = count > limit ? limit - 1 : limit

    list.tabs.forEach((tab, index) => {
      tab.tabpos = { index, isOnTabbar: false, isHomeTab: false }
      if (!hasFavourites && ['directory', 'directoryList', 'directorySearch'].includes(tab.name)) {
        tab.add_fav = 'false'
      }
    })
    if (home?.tabpos) {
      home.tabpos.isHomeTab = true
      app.homeTab = home
    }

    const { bar, more } = distribute(list.tabs, barLimit)
    if (more.length > 0) {
      const last = bar.length === limit ? bar.pop() : undefined
      if (last) {
        more.unshift(last)
        more.forEach((tab, position) => (tab.cls = rowClass(position)))
      }
      bar.push(moreTab(more))
      app.hasMore = true
    }
    if (isSideNavigation() && local.getItem('previewApp_loginType') === 'CRM') {
      bar[0]?.pages?.push(logoutEntry.row())
    }
    app.data = bar
    return { tabs: bar }
  },

  /** The children of a tab, each with its own in `pages`. They count as placed from then on. */
  childrenOf(tabs: readonly Tab[], parentId: string | number): Tab[] {
    return gather(byParent(tabs), parentId, [])
  },

  hasLock(tabs: readonly Tab[]): boolean {
    return tabs.some((tab) => countsAsLocked(tab) || tabList.hasLock(innerTabs(tab)))
  },

  /** Whether there is a tab of a type, in tiers too; its id when that is asked for. */
  findType(tabs: readonly Tab[], type: string, returnId = false): boolean | string {
    for (const tab of tabs) {
      if (tab.name === type) return returnId ? tab.tab_id : true
      const inside = tabList.findType(innerTabs(tab), type, returnId)
      if (inside !== false) return inside
    }
    return false
  },

  /** An app must always have a way to its preferences. */
  addPreferences(): void {
    const list = state.json_Tab_buf
    if (!list) return
    const hasButton = [undefined, null, false, 0, ''].includes(state.json_AboutInfo?.no_preferences_btn)
    const has = (type: string) => tabList.findType(list.tabs, type) !== false
    if (has('preferences')) return
    if (hasButton && (has('about') || !isSideNavigation())) return
    const appearance = state.json_AppearanceInfo
    list.tabs.push({
      name: 'preferences',
      label: 'Settings',
      tab_id: 'preferences',
      tab_parent_id: 0,
      image: '',
      useIcon: appearance ? `${appearance.CDN_ROOT_URL ?? ''}/app/icons/gears.png` : '',
    })
  },
}

/** Tells the tabs of the bar from those of the more list, each with its children. */
function distribute(tabs: readonly Tab[], barLimit: number): { bar: Tab[]; more: Tab[] } {
  const family = byParent(tabs)
  const bar: Tab[] = []
  const more: Tab[] = []
  for (const tab of tabs) {
    // A holder before it has taken it in.
    if (tab.isAdd) continue
    tab.image = withoutPrefix(tab.image)
    if (bar.length < barLimit) {
      gatherPages(family, tab)
      if (!isTopLevel(tab)) continue
      if (tab.tabpos) tab.tabpos.isOnTabbar = true
      bar.push(tab)
    } else {
      if (tab.name === 'tier') gatherPages(family, tab)
      if (tab.name === 'tier' || isTopLevel(tab)) more.push(tab)
      noteOffBar(tab)
    }
  }
  return { bar, more }
}

/** Notes that the menu or the cart is not on the bar. */
function noteOffBar({ name, label }: Tab): void {
  if (name === 'cart') {
    state.is_cart_more = 1
    state.cart_title = label
  } else if (name === 'menu') {
    state.is_menu_more = 1
    state.menu_title = label
  }
}

/**
 * Lock levels for which the navigation offers a logout. Higher ones ask for a login, too, as `lock` knows; for them only the
 * account tab has a logout.
 */
export function countsAsLocked(tab: Tab): boolean {
  return ['1', '2', '3'].includes(String(tab.tab_locked))
}

type Family = ReadonlyMap<string, Tab[]>

function byParent(tabs: readonly Tab[]): Family {
  const family = new Map<string, Tab[]>()
  for (const tab of tabs) {
    const parent = String(tab.tab_parent_id)
    const children = family.get(parent)
    if (children) children.push(tab)
    else family.set(parent, [tab])
  }
  return family
}

function gather(family: Family, parentId: string | number, above: readonly Tab[]): Tab[] {
  // A tab that is its own ancestor would never end.
  const children = (family.get(String(parentId)) ?? []).filter((tab) => !above.includes(tab))
  for (const child of children) {
    child.isAdd = true
    child.image = withoutPrefix(child.image)
    child.pages = gather(family, child.tab_id, [...above, child])
  }
  return children
}

function gatherPages(family: Family, tab: Tab): void {
  const pages = gather(family, tab.tab_id, [tab])
  if (pages.length > 0) tab.pages = pages
}

function innerTabs(tab: Tab): readonly Tab[] {
  return ['tier', 'more'].includes(tab.name) ? (tab.pages ?? []) : []
}

function withoutPrefix(image: string | undefined): string {
  return (image ?? '').replace(/^\/www\//, '')
}

export function moreLabel(): string {
  return localiseText.getText('tabbar|tab|more', { case: 'title' })
}

function moreTab(pages: Tab[]): Tab {
  return {
    name: 'more',
    label: moreLabel(),
    link: '#more',
    tab_id: 'more',
    tab_parent_id: 0,
    image: settings.more_tab_icon_path,
    url: null,
    pages,
  }
}
