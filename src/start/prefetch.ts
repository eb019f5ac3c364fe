import { isForTables } from '../core/areas/ordering.ts'
import { own } from '../core/own.ts'
import { registry } from '../core/registry.ts'
import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { startLimit } from '../core/startLimit.ts'
import { state } from '../core/state.ts'
import { isTopLevel } from '../core/tabs.ts'
import type { Tab } from '../core/types.ts'
import { userSession } from '../services/session.ts'
import { iconPictures } from '../shell/appearance/iconPictures.ts'
import { tabStyles } from '../shell/appearance/tabStyles.ts'
import { lock } from '../shell/lock.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { downloads } from './downloads.ts'
import { endStart, readiness } from './readiness.ts'
import { setup } from './setup.ts'
import { countsAsLocked, tabList } from './tabList.ts'

/** Time in ms in which the code for the data of tabs that are not on the bar has to come. */
const dataPatience = 8000

/**
 * What the app remembers of each tab type that it has; some of it only patches read. The data that a type needs is its
 * feature's matter.
 */
const flagsOfType: Record<string, (tab: Tab, isOnBar: boolean, position: number) => void> = {
  menu: () => (state.menu_is_in_app = 1),
  cart: () => (state.cart_is_in_app = true),
  gallery: () => (state.gallery_is_in_app = 1),
  rssfeed: (tab) => ((state.news_is_in_app ??= {})[tab.tab_id] = tab.tab_id),
  shopDepts: (tab) => {
    if (isTopLevel(tab)) state.shopping_Departments_is_in_app = state.shopping_is_in_app = 1
  },
  shopBrands: (tab) => {
    if (isTopLevel(tab)) state.shopping_Brands_is_in_app = state.shopping_is_in_app = 1
  },
  shopOffers: (tab) => {
    if (isTopLevel(tab)) state.shopping_Offers_is_in_app = state.shopping_is_in_app = 1
  },
  shopBasket: () => (state.shopping_basket_is_in_app = true),
  chart: () => (state.chart_is_in_app = true),
  analyticsprofile: () => (state.analyticsprofile_is_in_app = true),
  messageCentre: () => (state.messageCentre_is_in_app = true),
  event: () => (state.event_is_in_app = true),
  directory: (tab) => {
    state.directory_is_in_app = true
    if (tab.internal_template) state.g_f_isInternalTemplate = tab.internal_template
  },
  directoryList: (tab) => {
    state.directory_is_in_app = true
    tab.tab_blob ??= []
  },
  directoryHead: () => (state.directoryHead_is_in_app = true),
  videodirectory: () => (state.videodirectory_is_in_app = true),
  mrw_training: () => (state.fitnessTracker_is_in_app = true),
  mrw_fooddiary: () => (state.foodDiary_is_in_app = true),
  blobFavourite: () => {
    state.blobFavorite_is_in_app = true
    if (local.getItem('FavouriteBlobTabIds') === null) local.keep('FavouriteBlobTabIds', '[]')
  },
  direction: (_tab, isOnBar) => {
    if (isOnBar) state.direction_is_in_app_maintabs = true
  },
  streaming: (tab, isOnBar, position) => {
    if (!isOnBar) return
    state.audio_streamer_is_in_app_maintabs = true
    if (position > 0) return
    state.audio_streamer_is_first_tab = true
    state.audio_streamer_first_tab_id = tab.tab_id
  },
  facebook: (tab) => state.facebook_is_in_app.push(tab.tab_id),
  twitter: (tab) => state.tweeter_is_in_app.push(tab.tab_id),
  loyalty: (tab) => {
    state.loyalty_is_in_app = true
    state.jsonLoyaltyLoadStatus[tab.tab_id] = { isLoaded: false, name: tab.name, tab_id: tab.tab_id }
  },
  contacts: () => (state.contacts_is_in_app = true),
}

export const prefetch = {
  /** Takes in a tab list that has arrived: refines it, notes what the app has, starts what the first screens need. */
  processTabInfo(): void {
    const list = state.json_Tab_buf
    if (!list) return
    downloads.processAboutJson()
    // The styles cover every downloaded tab, not only the placed ones.
    state.json_TabInfo = list
    tabStyles.addTabStyle()
    state.json_TabInfo = tabList.arrange(list)
    state.global_more_tab = state.json_TabInfo.tabs.find((tab) => tab.name === 'more')

    const barLength = state.json_TabInfo.tabs.length
    list.tabs.forEach((tab, position) => {
      state.tabsIDs_in_app.push(tab.tab_id)
      if (['directory', 'directoryList', 'directoryHead'].includes(tab.name)) {
        if (tab.reviews === '1') state.directoryReviewsEnabled = true
        if (tab.filter === 'openOnly' || tab.filter === 'open') state.directory_cacheResults = false
      }
      if (countsAsLocked(tab)) state.lock_is_in_app = true
      own(flagsOfType, tab.name)?.(tab, position < barLength, position)
    })
    registry.prefetch(list.tabs)

    iconPictures.fetch(state.json_TabInfo.tabs)

    if (state.app_firstLoad) {
      void startWithFirstScreens()
    } else setup.data_reloadTabs()
  },
}

/** Starts as soon as the first screens can be built. */
async function startWithFirstScreens(): Promise<void> {
  const bar = state.json_TabInfo?.tabs ?? []
  // The side menu opens its first entry.
  const shown = [...bar, ...(bar[0]?.pages?.slice(0, 1) ?? [])]
  // A phone on a table of the business is locked by the code of the menu.
  if (isForTables(state.json_AboutInfo)) {
    const all = state.json_Tab_buf?.tabs ?? []
    shown.push(...all.filter(({ name }) => ['menu', 'cart'].includes(name)))
  }
  const needed = shown.map(({ name }) => name)
  if (hasEntrance(shown)) needed.push('login')
  if (await registry.loadFirst(needed, startLimit.left() ?? dataPatience)) {
    readiness.begin()
  } else endStart(`${settings.serviceURL}getTabs.php?appcode=${settings.appcode}`)
}

/**
 * Whether a login, the introduction or the disclaimer may stand in front of the app, or of one of these tabs. Who is logged
 * in may log out at once, and come to one.
 */
function hasEntrance(tabs: readonly Tab[]): boolean {
  mainPanel.determineMainLocked()
  const { crm_integrations, disclaimer, intro_auth_content } = state.json_AboutInfo ?? {}
  const pages = [crm_integrations, disclaimer, intro_auth_content]
  return (
    state.main_locked ||
    userSession.isLoggedIn() ||
    tabs.some((tab) => lock.isLocked(tab) || Boolean(tab.login_api)) ||
    pages.some((one) => (Array.isArray(one) ? one.length > 0 : Boolean(one)))
  )
}
