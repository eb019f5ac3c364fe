import { appState } from '../core/appState.ts'
import { calls } from '../core/calls.ts'
import { own } from '../core/own.ts'
import { platformInfo } from '../core/platformInfo.ts'
import type { TabType } from '../core/feature.ts'
import { registry } from '../core/registry.ts'
import { isSideNavigation, state, type Widget } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Item, Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { withCode } from '../ui/withCode.ts'
import { lock } from './lock.ts'
import { mainPanel } from './mainPanel.ts'
import { navigationStack } from './navigationStack.ts'
import { childPanels, hasBurger, noteStep, openPages, pauseVideos, putAway } from './page.ts'
import { sideMenu } from './sideMenu.ts'
import { openerOf } from './tabOpeners.ts'
import { tiers } from './tiers.ts'

/** Where a tab was tapped. */
export interface Container {
  isSideMenu?: boolean
}

/** How long a closed panel may take to leave the screen. */
const LEAVING = 900

/** The tab types that the shell shows itself; all others come from the features. */
const ownTypes: Record<string, TabType> = {
  more: {
    bar(tab) {
      const isSideMenu = isSideNavigation()
      const panel = tiers.createBridgePanel(tab.label, { tab, isMainTab: true, isSideMenu })
      if (isSideMenu) state.sideMenu = panel
      return panel
    },
  },
  tier: {
    bar: (tab) => tiers.createBridgePanel(tab.label, { tab, isMainTab: true }),
    list: (tab) => tiers.createBridgePanel(tab.label, { tab }),
  },
  logout: {
    list() {
      sideMenu.logout_list()
      return undefined
    },
  },
}

/** Turns tabs into screens. */
export const dispatch = {
  /** Builds the card of a tab on the bar; 0 for a type that gives none. */
  createItemPanel(tab: Tab, type = tab.name): Item | 0 {
    return registry.ask(() => tabTypeOf(type)?.bar?.(tab)) ?? 0
  },

  /**
   * Opens a tab over the current screen. `container` is the list that was tapped; there is none when content or code
   * opens the tab. False when it waits for a login. A tab whose code is still on its way opens when that is there.
   */
  showWidget(tab: Tab, container?: Container): false | undefined {
    const leaveChain = () => {
      if (container) state.moreTabStack.pop()
      leaveNobodyStranded()
    }
    const needed = [tab.name, ...(lock.needsLogin(tab) || tab.login_api ? ['login'] : [])]
    const missing = needed.find((name) => registry.lacks(name))
    if (missing) {
      withCode(missing, () => dispatch.showWidget(tab, container), leaveChain)
      return undefined
    }
    pauseVideos()
    reportTab(tab)
    const fromSideMenu = container?.isSideMenu === true
    childPanels.updateBackButtonAttributes(fromSideMenu)
    const before = state.prev_active_panel
    state.prev_active_panel = state.active_panel
    state.openedTab = tab

    const panel = registry.ask(() => {
      const open = openerOf(tab)
      return open ? open() : tabTypeOf(tab.name)?.list?.(tab, fromSideMenu)
    })
    if (!panel) {
      state.prev_active_panel = before
      // The next panel is not the menu's.
      state.tapped_item_isInSideMenu = false
      leaveChain()
      return undefined
    }
    state.active_panel = panel
    navigationStack.addItem(panel)
    noteStep(panel, tab)
    if (fromSideMenu) appState.setTab(tab)
    else appState.pushChildTab(tab)
    if (!platformInfo.isNative() && tab.name === 'blobview') calls.replaceYoutubeVideos?.()
    lock.guard(tab, panel)
    if (lock.needsLogin(tab)) {
      // Asks for the login, unless the panel has done so.
      panel.show()
      return false
    }
    lock.afterwards(() => reveal(panel))
    return undefined
  },

  /**
   * Keeps a screen in `widgets`. The one that had its id before goes, unless it is a card on the bar or stands in a page: it
   * may lie below the new one, and gets its id back afterwards.
   */
  recycleWidget<T extends Widget>(id: string, widget: T): T {
    let old = own(state.widgets, id)
    state.widgets[id] = widget
    if (!old?.panel || old === widget) return widget
    if (!old.panel.parent && !mainPanel.tabOf(old.panel)) putAway(old.panel)
    widget.panel?.on('destroy', () => {
      if (state.widgets[id] === widget && old && !old.panel?.destroyed) state.widgets[id] = old
      // The next one may hold this one: all those before it would stay in memory, too.
      old = undefined
    })
    return widget
  },

  /** Finds the first tab of a type, and of that title if one is given; child tabs come right after their holder. */
  findTab(tabs: readonly Tab[] | undefined, type: string, title?: string): Tab | undefined {
    for (const tab of tabs ?? []) {
      if (tab.name === type && (!title || tab.label === title)) return tab
      const child = dispatch.findTab(tab.pages, type, title)
      if (child) return child
    }
    return undefined
  },

  /** Finds a tab by its id at the top of the given list, else by its title among all tabs of the app. */
  findTabById(
    tabs: readonly Tab[] | undefined,
    tabId: string | number | null | undefined,
    title?: string,
  ): Tab | undefined {
    const found = tabs?.find((tab) => String(tab.tab_id) === String(tabId))
    if (found || !title) return found
    return state.json_Tab_buf?.tabs.find((tab) => tab.label.toUpperCase() === title.toUpperCase())
  },

  /** Shows or hides the tab bar; with a pattern, only on devices whose user agent matches it. */
  tabBarVisible(visible: boolean, userAgent?: RegExp): void {
    if (userAgent && !userAgent.test(navigator.userAgent)) return
    const hasBar = state.app.appearance?.navigation_type === 'tabbar'
    state.mainApp?.tabBar.setHidden(!visible || !hasBar)
  },

  /** Closes the panels that patches and old widgets have put into `childPanels`. */
  appDestroyChildPanels(): void {
    for (const panel of state.childPanels.splice(0).reverse()) {
      if (panel.shown) panel.hide()
      setTimeout(() => panel.destroy(), LEAVING)
    }
  },
}

/** Tells the analytics and the page around the player which tab opens. */
export function reportTab(tab: Tab | undefined): void {
  Analytics.trackTabSwitch(tab?.label ?? '', tab?.tab_id)
  simulatorCommunicator.sendMessage({ event: 'tabChange', tabId: tab?.tab_id }, { tab_data: tab })
}

/** With no page on show, because a web page has opened outside the app, say, the side menu is the only way on. */
export function leaveNobodyStranded(): void {
  if (!isSideNavigation() || lock.afterwards(leaveNobodyStranded)) return
  if (openPages().length === 0) sideMenu.showSideMenu()
}

/** Whether a tap on the tab's row shows something: some types stand on the bar alone, others nowhere. */
export function opensFromLists({ name }: Tab): boolean {
  return tabTypeOf(name)?.list !== undefined
}

function tabTypeOf(type: string): TabType | undefined {
  const found = own(ownTypes, type) ?? registry.tabTypeOf(type)
  if (!found) console.warn(`No feature shows tabs of the type "${type}"`)
  return found
}

/** Shows a panel that had to wait for the lock screen, unless it has to wait on. */
export function reveal(panel: Panel): void {
  const mayShow = !panel.destroyed && !lock.keepsClosed(panel)
  if (mayShow) state.active_panel = panel
  // The menu's page takes the place of the one before it.
  if (mayShow && hasBurger(panel)) sideMenu.showSideMenuPanel(panel)
  else panel.show()
}
