import { local, type Local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import type { Tab, TabChange } from '../core/types.ts'
import { localiseText } from '../ui/localiseText.ts'
import { dispatch } from './dispatch.ts'
import { mainPanel } from './mainPanel.ts'
import { tiers } from './tiers.ts'

type TabId = string | number | false | null | undefined

const CACHE = 'refresh_tabChange'

/** Opens tabs by id or type, wherever they are: on the bar, in the more list, in a tier or in the side menu. */
export const navigate = {
  /** Type of the bar tab that is shown or being switched to. */
  selected_tab_type: null as string | null,
  /** What the last replayed tab change opened. */
  tabRefOpenedByRestore: null as string | number | null,
  /** What the burger button of the panel on show does. */
  back_button_handler: false as false | (() => void),

  /**
   * Switches to a bar tab, or opens a child tab over the current screen, and says whether there was one. With null or
   * false for the id, the type alone decides. The panel is there when this returns.
   */
  changeToTab(tabId?: TabId, type?: string | false): boolean | undefined {
    if (tabId === false && !type) return undefined
    if (Number.isNaN(Number(tabId))) {
      navigate.changeToTabType(String(tabId))
      return undefined
    }
    const byId = allTabs().find((tab) => matches(tab, tabId))
    // Many tabs may be of one type: the id says which.
    if (byId?.name === type) type = false
    // Asking for the limit measures the window anew.
    state.app.appearance?.get_tab_limit()
    for (const tab of barTabs()) {
      if (matches(tab, tabId, type)) {
        activate(tab)
        return true
      }
      const child = mayHold(tab, tabId) && navigate.isInTabArr(tab.pages ?? [], tabId, type)
      if (child !== false) {
        tiers.showWidgetById(child)
        return true
      }
    }
    // In lists, tiers alone have their children with them: links lead to those of other tabs, too.
    if (byId) tiers.showWidgetById(byId.tab_id)
    return Boolean(byId)
  },

  /** Opens the first tab of a type. False also when the about screen opens though no tab has it. */
  changeToTabType(type: string): boolean {
    const barTab = barTabs().find((tab) => tab.name === type)
    if (barTab) {
      activate(barTab)
      return true
    }
    const tab = allTabs().find((one) => one.name === type)
    if (tab) {
      tiers.showWidgetById(tab.tab_id)
      return true
    }
    if (type === 'about') {
      const label = localiseText.getText('tab-about|title|about', { case: 'title' })
      dispatch.showWidget({ name: 'about', label, tab_id: '', tab_parent_id: '' })
    }
    return false
  },

  /** The id of the first tab of that id or type in a nested list, or false. */
  isInTabArr(tabs: Tab[], tabId?: TabId, type?: string | false): string | false {
    for (const tab of tabs) {
      if (matches(tab, tabId, type)) return tab.tab_id
      const child = mayHold(tab, tabId) && navigate.isInTabArr(tab.pages ?? [], tabId, type)
      if (child !== false) return child
    }
    return false
  },

  /** Opens a tab together with the bar tab or side-menu entry that holds it. */
  selectTab(tab: string | number): boolean | undefined {
    let tabId = Number(tab)
    if (Number.isNaN(tabId)) {
      tabId = Number(allTabs().findLast((one) => one.name === tab)?.tab_id)
      // The settings that the player adds itself have a word for an id.
      if (Number.isNaN(tabId)) return navigate.changeToTabType(String(tab))
    }
    if (isSideNavigation()) {
      const entry = tabId > 0 && allTabs().find((one) => matches(one, tabId))
      if (entry) tiers.showBridgeChildPanelTab(entry, { isSideMenu: true })
      return undefined
    }
    if (state.overlay_View) state.overlay_View.hide()
    if (tabId > 0) selectBarTab(tabId)
    const lastTab = barTabs().at(-1)
    if (tabId === -1 && lastTab?.link === '#more') activate(lastTab)
    return undefined
  },

  /** Folds sections of content in and out. */
  showHideContent(className: string): void {
    for (const element of document.querySelectorAll<HTMLElement>(`.${CSS.escape(className)}`)) {
      const isShown = getComputedStyle(element).display !== 'none'
      element.style.display = isShown ? 'none' : ''
      // A style sheet may hide it to begin with.
      if (!isShown && getComputedStyle(element).display === 'none') element.style.display = 'block'
    }
  },

  /** Keeps a tab change for the next start. */
  cacheTabChange(change: TabChange, store: Local = local): void {
    store.keep(CACHE, JSON.stringify({ appcode: settings.appcode, openTiers: false, ...change }))
  },

  /** Makes the tab change that an earlier run, or a link, has kept for this app. */
  processTabChangeCache(): void {
    const stored = storedJson(CACHE)
    if (!stored || typeof stored !== 'object') return
    const { appcode, tab, openTiers, expiry } = stored as { [name in keyof TabChange]: unknown }
    if (appcode && appcode !== settings.appcode) return
    local.forget(CACHE)
    if (typeof tab !== 'string' && typeof tab !== 'number') return
    const first = isSideNavigation() && mainPanel.getFirstTab()
    if (first && matches(first, tab)) return
    if (expiry && Date.parse(String(expiry)) < Date.now()) return
    navigate.tabRefOpenedByRestore = tab
    if (openTiers) navigate.selectTab(tab)
    else navigate.changeToTab(tab)
  },
}

/** Tabs on the bar, each with its child tabs in `pages`. */
function barTabs(): Tab[] {
  return state.json_TabInfo?.tabs ?? []
}

/** Every tab there is, in the order of the server. */
function allTabs(): Tab[] {
  return state.json_Tab_buf?.tabs ?? []
}

/** Ids come as numbers and as texts. */
function matches(tab: Tab, tabId: TabId, type?: string | false): boolean {
  const isThisId = tabId != null && tabId !== false && String(tab.tab_id) === String(tabId)
  return isThisId || (Boolean(type) && tab.name === type)
}

/** Whether a tab's children may hold the one that is looked for. By type alone, only lists are searched. */
function mayHold(tab: Tab, tabId: TabId): boolean {
  return tabId != null || tab.name === 'tier' || tab.name === 'more'
}

/** Switches to the card of a bar tab. One that the owner has put there since the start has none: it opens as a page. */
function activate(tab: Tab): boolean {
  const card = mainPanel.cardOf(tab)
  if (!card) {
    tiers.showWidgetById(tab.tab_id)
    return false
  }
  state.mainApp?.setActiveItem(card)
  return state.mainApp?.activeItem === card
}

function selectBarTab(tabId: number): void {
  for (const tab of barTabs()) {
    if (matches(tab, tabId)) {
      activate(tab)
      return
    }
    if (navigate.isInTabArr(tab.pages ?? [], tabId) !== false) {
      // A locked holder that asks for the login first keeps its children to itself.
      if (activate(tab)) navigate.changeToTab(tabId)
      return
    }
  }
  tiers.showWidgetById(tabId)
}

/** Whether the bar tab on show is one whose content may shine through the app's bars. */
export function mayLieUnderBars(): boolean {
  const { allowed_styled_docked_items: types = [] } = state.app.appearance ?? {}
  return types.includes(String(navigate.selected_tab_type))
}
