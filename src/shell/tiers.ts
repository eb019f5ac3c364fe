import { html } from 'lit-html'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { List, Panel, Store, type Item, type PanelConfig } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { imageMask } from '../ui/imageMask.ts'
import { localiseText } from '../ui/localiseText.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { iconPictures } from './appearance/iconPictures.ts'
import { tabStyles } from './appearance/tabStyles.ts'
import { dispatch, opensFromLists, type Container } from './dispatch.ts'
import { logoutEntry } from './logoutEntry.ts'
import { mainPanel } from './mainPanel.ts'
import { navigate } from './navigate.ts'
import { navigationStack } from './navigationStack.ts'
import { childPanels, createPage, pageBackground } from './page.ts'

interface TierOptions {
  tab?: Tab
  /** The list's entries, when they are not the tab's own pages. */
  tabs?: Tab[]
  /** HTML above the list. */
  headerBlob?: unknown
  isMainTab?: boolean
  isSideMenu?: boolean
}

/** One row may be tapped in this time, over all lists. */
const TAP_INTERVAL = 1000
const ADVERT_HEIGHT = 60
let isTapSafe = true

/** Lists of tabs: the more list, tiers and the side menu. */
export const tiers = {
  createBridgePanel(title: string, options: TierOptions): Panel & { store: Store<Tab> } {
    const { tab, tabs = tab?.pages ?? [], isMainTab = false, isSideMenu = false } = options
    const headerBlob = options.headerBlob ?? tab?.tab_blob
    const header = typeof headerBlob === 'string' ? headerBlob : ''
    const list = new List<Tab>({
      cls: `more_panel page ${isSideMenu ? 'side_menu_list' : 'odd_even_row_styling'}`,
      store: new Store(tabs),
      row: drawRow,
      scroll: isSideMenu,
      onPull: tab && !header && !isSideMenu ? reloadTabs : undefined,
      listeners: {
        itemtap: (...tap: Parameters<typeof tiers.showBridgeChildPanel>) =>
          tiers.showBridgeChildPanel(...tap),
      },
    })
    Object.assign(list, { isSideMenu })

    const config: PanelConfig = {
      title,
      cls: `page tab_${tab?.tab_id ?? ''} page-height-limited safearea_scroller_panel`,
      layout: 'vbox',
      scroll: !isSideMenu,
      iconCls: tab?.tab_id === 'more' ? 'more' : undefined,
      items: [
        ...(header ? [headerItem(header)] : []),
        ...(tab?.tab_ads === 'top' ? [advertSpace()] : []),
        isSideMenu ? menuFrame(list) : list,
        ...(tab?.tab_ads === 'bottom' ? [advertSpace()] : []),
      ],
      bodyCls: 'tab_background_image',
      listeners: {
        show: () => {
          imageMask.apply()
          iconPictures.fetch(list.store.all())
          calls.bindVideos?.()
        },
        activate: () => calls.bindVideos?.(),
      },
    }
    if (isSideMenu) {
      config.cls += ' tab_sidenav'
      config.fullscreen = true
      config.label = localiseText.getText('nav|button|menu', { case: 'title' })
    } else config.bodyStyle = pageBackground(tab, 'cover')

    if (tab?.tab_id) state.reloadFn[tab.tab_id] ??= { fn: () => reloadList(tab, list) }
    const panel = Object.assign(isMainTab ? new Panel(config) : createPage({ ...config, tab }), {
      store: list.store,
    })
    if (isSideMenu) startMenu(panel, list)
    if (!isMainTab) showAsPage(panel, tab?.tab_id ?? title)
    return panel
  },

  /** What a tap on a row does. */
  showBridgeChildPanel(list: List<Tab> & Container, index: number, _row?: HTMLElement, event?: Event): void {
    event?.stopPropagation()
    const tab = list.store.getAt(index)
    if (!tab || !tiers.bridgeTapSafe()) {
      list.deselect(index)
      return
    }
    tiers.showBridgeChildPanelTab(tab, list)
    setTimeout(() => list.deselect(index), 500)
  },

  /** Opens a tab as if its row in that list had been tapped. */
  showBridgeChildPanelTab(tab: Tab, container: Container): void {
    if (container.isSideMenu) navigationStack.reset()
    const { moreTabStack, currentTab } = state
    if (moreTabStack.length === 0 && currentTab?.tab_id) moreTabStack.push(currentTab.tab_id)
    moreTabStack.push(tab.tab_id)
    dispatch.showWidget(tab, container)
  },

  /** Whether a tap may go ahead. The next one may a second later. */
  bridgeTapSafe(): boolean {
    if (!isTapSafe) return false
    isTapSafe = false
    setTimeout(() => (isTapSafe = true), TAP_INTERVAL)
    return true
  },

  /** Opens a tab by its id. False when there is none, or when its lock screen is up. */
  showWidgetById(tabId: string | number): false | undefined {
    const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
    return tab ? dispatch.showWidget(tab) : false
  },
}

function startMenu(panel: Panel, list: List<Tab>): void {
  // Beside the menu lies the burger button of the page below it.
  panel.el.addEventListener('click', () => {
    if (navigate.back_button_handler) navigate.back_button_handler()
  })
  state.app.nav = { ...state.app.nav, component: list }
}

function showAsPage(panel: Panel, widgetId: string): void {
  const open = [state.global_tier_panel ?? []].flat().filter((one) => !one.destroyed)
  state.global_tier_panel = [...open, panel]
  state.overlay_View = panel
  childPanels.showMorePanel(panel)
  dispatch.recycleWidget(widgetId, { panel })
}

function drawRow(tab: Tab) {
  const icon = tab.useIcon ?? ''
  return html`
    <div class="bridge_tab_item ${tab.cls ?? ''}" title=${tab.name} aria-label=${tab.label}>
      <div class="bridge_tab_item_img_holder">
        <div
          class="bridge_tab_item_img tabIcon${tab.tab_id}"
          style=${tabStyles.mask_icon_css(icon)}
          vl-mask=${icon}
        ></div>
      </div>
      <div class="bridge_tab_item_label" title=${tab.url ?? ''}>
        <p class="bridge_tab_item_p">${tab.label}</p>
      </div>
    </div>
  `
}

function headerItem(header: string): Item {
  const content = ownerHtml(calls.prepareHtml?.(header) ?? header)
  return { xtype: 'component', cls: 'bridge_header', content }
}

function advertSpace(): Item {
  return { xtype: 'component', height: ADVERT_HEIGHT }
}

/** The frame of the side menu, which takes part of the screen only. */
function menuFrame(list: List<Tab>): Item {
  const look = state.app.appearance
  const isTransparent = look?.headerbar_style === 'transparent' && Number(look.tabbar_transparency) === 1
  const space = platformInfo.requiresSpaceForStatusBar() ? ' ios_header' : ''
  return {
    cls: `bridge_side_menu${isTransparent ? ` transparent_app_header${space}` : ''}`,
    layout: 'fit',
    fullscreen: true,
    dockedItems: [
      {
        xtype: 'toolbar',
        dock: 'top',
        cls: 'header_bar side_menu_header_bar',
        // The tap reaches the panel, which closes the menu.
        items: [button.createBackConfig({ handler: () => {} })],
      },
    ],
    items: [list],
  }
}

function reloadTabs(done: () => void): void {
  calls.getJsonTabInfo?.(false, () => {
    done()
    setTimeout(() => imageMask.apply(), 100)
  })
}

/** Takes up a new download of the tabs in the more list. Other lists do so when they are opened again. */
function reloadList(tab: Tab, list: List<Tab>): void {
  const fresh =
    tab.tab_id === 'more' ? state.global_more_tab : dispatch.findTabById(state.json_Tab_buf?.tabs, tab.tab_id)
  if (!fresh) {
    alerts.alert('Refresh Required', 'The app must refresh to complete the update.', () => location.reload())
    return
  }
  const more = state.more_tab_panel
  // An owner may call a group of tabs "More", too.
  if (!more?.el.contains(list.el)) return
  // The bar stays as it was built: until the next start, what the owner has put there is to be found here.
  const isAdded = (one: Tab) => !mainPanel.cardOf(one) && opensFromLists(one)
  const added = state.json_TabInfo?.tabs.filter(isAdded) ?? []
  list.setStore(new Store([...added, ...(fresh.pages ?? [])]))
  more.store = list.store
  logoutEntry.show()
}
