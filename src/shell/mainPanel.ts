import { whenIdle } from '../core/idle.ts'
import { initTasks } from '../core/initTasks.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { registry } from '../core/registry.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { isTopLevel } from '../core/tabs.ts'
import type { Tab } from '../core/types.ts'
import {
  componentById,
  create,
  Panel,
  TabButton,
  TabPanel,
  Toolbar,
  type AnimationOption,
  type Component,
  type PanelConfig,
} from '../screen/index.ts'
import { widgetMode } from '../core/widgetMode.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { dispatch } from './dispatch.ts'
import { lock } from './lock.ts'
import { logoutEntry } from './logoutEntry.ts'
import { navigate } from './navigate.ts'
import { orientation } from './orientation.ts'
import { tabSwitch } from './tabSwitch.ts'
import { titleBar } from './titleBar.ts'

/** What each card on the bar shows. Positions in the tab list say nothing: some tabs give no card. */
const tabs = new WeakMap<Component, Tab>()

/** The home tab and the first one, when the player is a widget without them. */
let leftOut: (Tab | undefined)[] = []

/** The frame of the app: a title bar that all bar tabs share, their cards, and the tab bar. */
export const mainPanel = {
  /** Builds the frame, once. In side navigation it is empty and never shown; the menu takes its place. */
  createMainPanel(): TabPanel {
    mainPanel.determineMainLocked()
    const cards = buildCards(state.json_TabInfo?.tabs ?? [])
    state.item_array_length = cards.length
    logoutEntry.show()
    mainPanel.showAppIntroAuth()
    tellHowToLeavePreview(cards[state.indexHomeTab])
    if (isSideNavigation()) return new TabPanel({})

    const panel = new TabPanel({
      id: 'tabpanel',
      cls: 'app_fullscreen_panel',
      fullscreen: true,
      // The lock screen came first, and must stay in front.
      ground: true,
      dockedItems: [titleBar.create(cards[0], mainPanel.tabOf(cards[0]))],
      tabBar: { cls: 'footer_bar', height: state.tabbar_margin },
      items: cards,
      cardSwitchAnimation: state.json_AppearanceInfo?.tabbar_animation as AnimationOption,
      listeners: {
        render: () => {
          if (!platformInfo.isNative()) orientation.captureInitialOrientation()
        },
        beforecardswitch: (_panel: TabPanel, to: Component, from: Component | undefined) =>
          tabSwitch.before(to, from),
        cardswitch: (_panel: TabPanel, to: Component) => tabSwitch.after(to),
        reselect: (_panel: TabPanel, card: Component) => tabSwitch.again(card),
      },
    })
    state.mainApp = panel
    if (state.tabbar_margin === 0) panel.tabBar.hide()
    logoutEntry.show()
    startFirstCard(panel)
    const prepare = () => cards.forEach((card) => whenIdle(() => panel.prepare(card)))
    initTasks.runAfter({ ref: 'prepareCards', fn: prepare })
    return panel
  },

  /** The tab that a card shows, as the last download has it. */
  tabOf(card: Component | undefined): Tab | undefined {
    const tab = card && tabs.get(card)
    if (!tab?.tab_id) return tab
    const fresh = [state.json_TabInfo, state.json_Tab_buf].map((list) =>
      dispatch.findTabById(list?.tabs, tab.tab_id),
    )
    return fresh.find(Boolean) ?? tab
  },

  /** The card on the bar that shows a tab. */
  cardOf(tab: Tab): Component | undefined {
    return state.mainApp?.items.find((card) => {
      const own = tabs.get(card)
      return own && (own === tab || (own.tab_id && String(own.tab_id) === String(tab.tab_id)))
    })
  },

  /** The tabs that the player shows as a widget. Those that lock the whole app do so, too, when they are left out. */
  tabsOfMode(all: Tab[]): Tab[] {
    const kept = widgetMode.applyModeToTabs(all)
    const top = all.filter(isTopLevel)
    leftOut = [top.find((tab) => tab.name === 'index'), top[0]].filter((tab) => tab && !kept.includes(tab))
    takeOutOfGroups(kept, all)
    return kept
  },

  /** Finds out whether the app is locked as a whole: by its own setting, by its home tab or by its first tab. */
  determineMainLocked(): void {
    const firstScreens = [...leftOut, mainPanel.getHomeTab(), mainPanel.getFirstTab()]
    const tab = firstScreens.find((one) => one && lock.isLocked(one))
    state.main_locked_panel = tab || false
    state.main_locked = Boolean(tab) || Number.parseInt(String(state.json_AboutInfo?.app_locked)) > 0
  },

  /** Shows the login in front of a locked app, else the intro slides and the disclaimer when there are any to show. */
  showAppIntroAuth(): void {
    // A new phone has waited for the code unless there is nothing to show.
    if (registry.lacks('login')) {
      initTasks.runAfter({ ref: 'processTabCache', fn: () => mainPanel.processTabCache() })
      return
    }
    const disclaimerContent = state.json_AboutInfo?.disclaimer
    calls
      .introAuth?.({
        lockedTab: state.main_locked && !userSession.isLoggedIn() && state.main_locked_panel,
        appLock: true,
        showDisclaimer: Boolean(disclaimerContent) && !isStored('disclaimer_accepted'),
        disclaimerContent,
        callbacks: [() => mainPanel.processTabCache()],
      })
      .init()
  },

  getHomeTab(): Tab | false {
    return topTabs().find((tab) => tab.name === 'index') ?? false
  },

  getFirstTab(): Tab | false {
    return topTabs()[0] ?? false
  },

  /** Shows the shared title bar only above cards that have none of their own. True when the card has one. */
  preventDoubleTitlebar(card: Component): boolean {
    const isOwn = hasTitleBar(card)
    state.mainApp?.docked[0]?.setHidden(isOwn)
    mainPanel.resetSize()
    return isOwn
  },

  /** Has a panel, or the whole frame, measure itself again. */
  resetSize(panel: Component | undefined = state.mainApp): void {
    panel?.layout()
  },

  /** The element id of the bar button of a tab type; of the last one when there are several. */
  getFrameworkTabId(type: string): string | undefined {
    const card = state.mainApp?.items.findLast((one) => one.tabType === type)
    return state.mainApp?.tabOf(card)?.id
  },

  processTabCache(): void {
    navigate.processTabChangeCache()
  },
}

/** Shows a number on the bar button of a tab type. One below `least` takes it away. */
export function showBadge(type: string, count: number, least = 1): void {
  const button = componentById(mainPanel.getFrameworkTabId(type) ?? '')
  if (button instanceof TabButton) button.setBadge(count >= least ? String(count) : '')
}

/** Builds the cards in the order of the bar. A tab of a type that nobody knows gets none. */
function buildCards(barTabs: Tab[]): Component[] {
  const cards: Component[] = []
  for (const tab of barTabs) {
    const item = dispatch.createItemPanel(tab, tab.name)
    if (!item) continue
    const card = create(item)
    const config: PanelConfig = card.config
    card.tabType = config.tabType = tab.name
    if (tab.tab_id !== 'more') config.iconCls = `tabIcon${tab.tab_id}`
    if (card instanceof Panel && config.scroll === undefined) card.setScrollable(true)
    if (tab.name === 'index') state.indexHomeTab = cards.length
    if (tab.name === 'account') state.accountpanel_is_inmore = 0
    if (isMoreTab(tab)) state.more_tab_panel = card as typeof state.more_tab_panel
    tabs.set(card, tab)
    card.on('activate', () => lock.askForTabLogin())
    cards.push(card)
  }
  return cards
}

function isMoreTab(tab: Tab): boolean {
  return tab.name === 'more' || (tab.name === 'tier' && ['More', 'more'].includes(tab.label))
}

/** A tab whose group is left out stands on the bar by itself, locked if any group around it was. */
function takeOutOfGroups(kept: readonly Tab[], all: readonly Tab[]): void {
  const groupOf = (tab: Tab) => all.find(({ tab_id }) => tab_id === tab.tab_parent_id)
  for (const tab of kept) {
    const group = groupOf(tab)
    if (!group || kept.includes(group)) continue
    const holders = new Set([tab])
    for (let one = groupOf(tab); one && !holders.has(one); one = groupOf(one)) holders.add(one)
    const closed = [...holders].find((one) => lock.isLocked(one))
    if (closed) tab.tab_locked = closed.tab_locked
    tab.tab_parent_id = '0'
  }
}

/** Bar tabs, or the entries of the side menu. */
function topTabs(): Tab[] {
  const barTabs = state.json_TabInfo?.tabs ?? []
  return isSideNavigation() ? (barTabs[0]?.pages ?? []) : barTabs
}

function isStored(key: string): boolean {
  return ![null, 'false'].includes(local.getItem(key))
}

/** Apps opened in the preview player have no button that leads out. */
function tellHowToLeavePreview(firstCard: Component | undefined): void {
  const login = local.getItem('previewApp_loginType')
  const isPreview = settings.appcode.split('::')[0] === 'actionlist' || login === 'Preview'
  if (!isPreview || isStored('changer_cachedLogin')) return
  // The message would lie under an inline web page.
  if (login !== 'CRM' && mainPanel.tabOf(firstCard)?.link !== '#webview') {
    alerts.alert('Logged In', 'Press anywhere in the app for over 3 seconds to logout!')
  }
  local.keep('changer_cachedLogin', 'true')
}

function hasTitleBar(card: Component): boolean {
  if ((card.config as { childHasTitlebar?: boolean }).childHasTitlebar) return true
  if (!(card instanceof Panel)) return false
  return card.docked.some((bar) => bar instanceof Toolbar && bar.config.dock !== 'bottom' && bar.title !== '')
}

/** Does for the first card what a tab switch does for the others. */
function startFirstCard(panel: TabPanel): void {
  panel.show()
  const card = panel.activeItem
  if (!card) return
  if (card.tabType?.startsWith('shop') || hasTitleBar(card)) panel.docked[0]?.hide()
  if (card.tabType === 'streaming') card.fire('show', card)
  else {
    for (const { id } of document.querySelectorAll('.streamer_controller')) componentById(id)?.hide()
  }
}
