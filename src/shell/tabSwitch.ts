import { appState } from '../core/appState.ts'
import { helpers } from '../services/helpers.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { registry } from '../core/registry.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel, type Component } from '../screen/index.ts'
import { adverts } from '../services/adverts.ts'
import { browser } from '../services/browser.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { dispatch, reportTab } from './dispatch.ts'
import { lock } from './lock.ts'
import { mainPanel } from './mainPanel.ts'
import { navigate } from './navigate.ts'
import { closePages, openPages, pauseVideos } from './page.ts'
import { sideMenu } from './sideMenu.ts'
import { titleBar } from './titleBar.ts'

interface CardSwitch {
  to: Component
  from: Component | undefined
  /** What the new card shows; the logout card shows no tab. */
  tab: Tab | undefined
  /** The cards' positions on the bar. */
  toIndex: number
  fromIndex: number
}

/** What happens before the bar shows another card, in this order. A step that returns false keeps the old card. */
const steps: readonly ((change: CardSwitch) => boolean | void)[] = [
  () => pauseVideos(),
  noteCards,
  ({ to }) => void mainPanel.preventDoubleTitlebar(to),
  ({ tab }) => reportTab(tab),
  closeBrowser,
  closeReports,
  logOutInsteadOfSwitching,
  askForLogin,
  closePanels,
  closePages,
  tellFeatures,
  ({ to, tab }) => titleBar.setButtons(titleBar.buttonsFor(to, tab)),
  () => dispatch.appDestroyChildPanels(),
  ({ to }) => !isLogout(to),
]

type Closing =
  | 'hide'
  | 'slide away'
  /** Hides a list of panels and empties it. */
  | 'hide all'
  /** Hides and destroys. */
  | 'discard'

/**
 * The shared variables that hold panels of a tab which is left, in the order in which they are closed; some only when the
 * type of that tab contains a word.
 */
const panelsToClose: readonly [name: keyof typeof state, closing: Closing, leaving?: RegExp][] = [
  ['login_formWithAPI', 'hide'],
  ['sub_menu_panel', 'hide'],
  ['sub_category_menu_panel', 'hide'],
  ['global_directorySearch', 'hide'],
  ['global_directoryListSearch', 'hide'],
  ['overlay_View', 'slide away'],
  ['cart_panel', 'hide'],
  ['menu_panel', 'hide'],
  ['account_panel', 'hide'],
  ['gallery_panel', 'hide'],
  ['news_panel', 'hide'],
  ['quizHistory_panel', 'hide'],
  ['active_panel_Shopping', 'hide'],
  ['subMenuPanel_Departments', 'hide all'],
  ['group_panel_Shopping', 'hide'],
  ['Panel_ProductDetails', 'hide'],
  ['overlay_VideoPlayer', 'hide'],
  ['overlay_VideoDirectory', 'hide'],
  ['overlay_FitnessTracker', 'hide'],
  ['overlay_FoodDiary', 'hide'],
  ['widgets', 'hide'],
  ['global_moretierloyalty_in_app', 'discard'],
  ['global_loyalty_in_app', 'discard'],
  ['global_tier_panel', 'hide', /more|tier/],
  ['global_directoryFavourite_tab', 'hide', /more/],
  ['global_directoryWidget_tab', 'hide all', /more|tier|directory/],
  ['overlay_BlobFavorite', 'discard'],
  ['quiz_panel', 'hide'],
]

/** While "true", the page that the last web tab opened stays open when the tab is left, unless it lies in that tab. */
let oldIsChildBrowser = ''

export const tabSwitch = {
  /** Runs the steps before a switch. False keeps the old card. */
  before(to: Component, from: Component | undefined): boolean {
    const cards = state.mainApp?.items ?? []
    const change: CardSwitch = {
      to,
      from,
      tab: mainPanel.tabOf(to),
      toIndex: cards.indexOf(to),
      fromIndex: from ? cards.indexOf(from) : -1,
    }
    const isAllowed = steps.every((step) => step(change) !== false)
    if (!isAllowed && from) {
      // The old card stays, under its own title and buttons.
      mainPanel.preventDoubleTitlebar(from)
      titleBar.setButtons(titleBar.buttonsFor(from, mainPanel.tabOf(from)))
    }
    return isAllowed
  },

  after(to: Component): void {
    const tab = mainPanel.tabOf(to)
    state.currentTab = tab
    startChain(tab)
    openAdvert(tab)
    if (!platformInfo.isNative() && to.tabType === 'blobview') calls.replaceYoutubeVideos?.()
    if (/webview/.test(to.el.className) && String(tab?.tab_locked) === '1') browser.close()
  },

  /**
   * The web page of this card lies over the whole app: below it, the bar goes back to the first card. A page in the card, or
   * behind a button there, can be reached nowhere else.
   */
  returnToFirstCard(card: Component): void {
    const { mainApp } = state
    if (!mainApp || mainApp.items[0] === card) return
    const tab = mainApp.tabOf(card)
    tab?.setStyle({ color: '#888' })
    tab?.setActive(false)
    mainApp.setActiveItem(0, { type: 'fade', duration: 100 })
    mainApp.fire('singletap')
    mainPanel.resetSize()
  },

  /** Closes what is open over the card on show, which was chosen again. */
  again(card: Component): void {
    // Its user may have logged out.
    lock.askForTabLogin()
    if (openPages().length === 0 && appState.tabs.length < 2) return
    const tab = mainPanel.tabOf(card)
    reportTab(tab)
    closePanels({ from: card })
    closePages()
    dispatch.appDestroyChildPanels()
    startChain(tab)
  },
}

/** Starts the chain of opened tabs anew: the way back ends at this one. */
function startChain(tab: Tab | undefined): void {
  state.moreTabStack.length = 0
  appState.setTab(tab)
}

function isLogout(card: Component): boolean {
  return card.tabType === 'logout_tab'
}

function noteCards({ to, from, toIndex, fromIndex }: CardSwitch): void {
  navigate.selected_tab_type = to.tabType ?? null
  const app = (state.app.tabs ??= {})
  app.newcard = Object.assign(to, { index: toIndex })
  if (from) app.oldcard = Object.assign(from, { index: fromIndex })
}

/** Closes the in-app browser when the tab of its page is left. */
function closeBrowser({ to, from, tab, toIndex, fromIndex }: CardSwitch): void {
  browser.returnToBrowser = false
  const isWeb = (card: Component | undefined) => /webview/.test(card?.tabType ?? '')
  // A page that was opened from a list goes only with the switch, and the login may come first.
  const isLeft = isWeb(from) || /more|tier/.test(from?.tabType ?? '')
  const stays = browser.mode === '_overlay' || (oldIsChildBrowser === 'true' && browser.mode !== '_inline')
  const isFromPageToPage = isWeb(from) && isWeb(to) && userSession.isLoggedIn()
  if (isLeft && !stays && !isFromPageToPage) {
    const slide = toIndex > fromIndex ? 'slide_left' : 'slide_right'
    const isStill = isLogout(to) || !state.json_AppearanceInfo?.tabbar_animation
    browser.close({ close_animation: isStill ? 'none' : slide })
  }
  if (tab && 'childbrowser' in tab) oldIsChildBrowser = String(tab.childbrowser)
}

function closeReports(): void {
  for (const panel of [state.global_directory_map, state.report_panel]) if (panel) panel.hide()
}

/** Logs out when the logout card is chosen. That is never shown: the last step refuses the switch. */
function logOutInsteadOfSwitching({ to }: CardSwitch): void {
  if (!isLogout(to)) return
  state.mainApp?.tabOf(to)?.hide()
  setTimeout(() => {
    const isLocked = state.main_locked || String(state.app.tabs?.homeTab?.tab_locked) === '1'
    if (!isLocked && local.getItem('previewApp_loginType') === 'CRM') registry.whenThere('exitAppPreview')
    sideMenu.logout_clear_list('yes')
    // A login that comes up says enough.
    const first = mainPanel.tabOf(state.mainApp?.items[0])
    if (!isLocked && !first?.login_api) alerts.alert('You are Logged out!')
  })
}

function askForLogin({ to, tab }: CardSwitch): boolean {
  if (!tab || !lock.needsLogin(tab)) return true
  const isLater = lock.afterwards(() => {
    if (lock.needsLogin(tab) && state.mainApp?.activeItem === to) lock.ask(tab)
  })
  return isLater || !lock.ask(tab)
}

function closePanels({ from }: Pick<CardSwitch, 'from'>): void {
  for (const [name, closing, leaving] of panelsToClose) {
    if (leaving && !leaving.test(from?.tabType ?? '')) continue
    if (closing === 'slide away') {
      slideOverlayAway()
      continue
    }
    const panels = panelsIn(state[name])
    // A panel that is sliding away already must not vanish.
    for (const panel of panels) if (panel.shown) panel.hide()
    if (closing === 'hide all') Object.assign(state, { [name]: [] })
    if (closing === 'discard') {
      for (const panel of panels) panel.destroy()
      Object.assign(state, { [name]: undefined })
    }
  }
}

/** One panel, a list or record of them, or of widgets with one. What stands in a card or page comes and goes with that. */
function panelsIn(value: unknown): Panel[] {
  if (value instanceof Panel) return value.parent ? [] : [value]
  if (typeof value !== 'object' || value === null) return []
  return Object.values(value).flatMap((one: unknown) =>
    panelsIn(one instanceof Panel ? one : (one as { panel?: unknown } | null | undefined)?.panel),
  )
}

function slideOverlayAway(): void {
  const overlay = state.overlay_View
  if (!overlay) return
  helpers.hideOverlay()
  if (overlay.id !== 'directory_list_panel') return
  overlay.destroy()
  state.overlay_View = undefined
}

function tellFeatures({ to, from }: CardSwitch): void {
  for (const feature of registry.features()) registry.ask(() => feature.onTabSwitch?.(to, from))
}

function openAdvert(tab: Tab | undefined): void {
  const position = (settings.app_hasAds && tab?.tab_ads) || 'none'
  if (position !== 'none') state.adsPosition = position
  adverts.open({ position: position as 'top' | 'bottom' | 'none' })
}
