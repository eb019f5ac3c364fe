import { appState } from '../core/appState.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { Toolbar, viewport, type Animation, type Panel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { userProfile } from '../services/userProfile.ts'
import { alerts } from '../ui/alerts.ts'
import { logoImage } from './appearance/theme.ts'
import { contentHooks } from './contentActions.ts'
import { lock } from './lock.ts'
import { mainPanel } from './mainPanel.ts'
import { closePage, hasBurger, openPages } from './page.ts'
import { tiers } from './tiers.ts'

type MenuAnimation = Partial<Animation>

const slideIn: Animation = { type: 'slide', direction: 'right', duration: 500 }
/** The menu leaves the way it came. */
const slideOut: Animation = { ...slideIn, direction: 'left' }

/** The menu of side navigation and the pages that it swaps; besides, logging out in every navigation. */
export const sideMenu = {
  showSideMenu(options: MenuAnimation = {}): void {
    if (!state.sideMenu?.isVisible()) state.sideMenu?.show({ ...slideIn, ...options })
  },

  hideSideMenu(options: MenuAnimation = {}): void {
    if (!state.sideMenu?.isVisible()) return
    state.sideMenu.hide({ ...slideOut, ...options })
    if (state.active_panel) state.active_panel.fire('reshow', state.active_panel)
  },

  showHideSideMenu(options?: MenuAnimation): void {
    if (state.sideMenu?.isVisible()) sideMenu.hideSideMenu(options)
    else sideMenu.showSideMenu(options)
  },

  /** Shows a page beside the menu, in place of the one before it. */
  showSideMenuPanel(panel: Panel, _panelId?: string): void {
    if (panel === state.prev_active_panel) {
      sideMenu.hideSideMenu()
      return
    }
    // Pages opened from the old one may lie over it.
    for (const old of openPages()) if (old !== panel) leave(old)
    if (panel.shown) panel.hide()
    panel.show()
    // The page came up in front of the menu, which is still to slide away.
    if (state.sideMenu?.isVisible()) viewport.open(state.sideMenu)
    // What opens from the very first page needs a way back, too.
    state.prev_active_panel ||= state.active_panel
    showLogo(panel)
    sideMenu.hideSideMenu({ delay: 250 })
  },

  /** Asks whether to log out. */
  logout_list(): void {
    new alerts.MessageBox({
      title: 'Logout',
      message: 'Are you sure you want to Logout ',
      buttons: [
        { text: 'Yes', itemId: 'yes', cls: 'button' },
        { text: 'No', itemId: 'no', cls: 'button' },
      ],
      callback: (answer) => sideMenu.logout_clear_list(answer),
    })
  },

  logout_clear_list(answer: string): void {
    if (answer !== 'yes') return
    const isSide = isSideNavigation()
    const isCrmPreview = local.getItem('previewApp_loginType') === 'CRM'
    const homeTab = state.app.tabs?.homeTab
    const isHomeLocked = Number(homeTab?.tab_locked) === 1

    userSession.clearSession()
    local.forget('login_user')
    protectedStore.removeItem('login_password')
    calls.stopLockedStream?.()

    if (isSide) closeAllOverMenuPage()
    else showFirstCard()
    removeLogoutRow()
    if (isSide && !isCrmPreview && state.app.nav?.component) {
      const isHomeElsewhere = homeTab && homeTab.tabpos?.index !== 0
      if (state.main_locked && isHomeElsewhere && isHomeLocked) contentHooks.changetotab(homeTab.tab_id)
      else tapFirstEntry()
    }
    if (!calls.logoutAccountPage?.()) userProfile.accountPageUserLogout()
    if (state.main_locked || isHomeLocked) state.cachedButtonSelected = 0
    if (isSide && isCrmPreview) {
      calls.exitAppPreview?.()
      alerts.alert('You are Logged out!')
    }
    setTimeout(() => {
      mainPanel.determineMainLocked()
      // A locked app asks for the next login; an open one may have its introduction to show.
      if (!state.__introAuthVisible) mainPanel.showAppIntroAuth()
    })
  },
}

function leave(panel: Panel): void {
  panel.hide({ type: 'fade', direction: 'right', duration: 500, onEnd: () => panel.destroy() })
}

/** Gives the home tab's page the app's logo for its title. */
function showLogo(panel: Panel): void {
  const logo = state.json_AppearanceInfo?.header_logo
  const tab = state.__bridge_tabSelected
  if (!logo || !tab || !tab.tabpos?.isHomeTab) return
  setTimeout(() => {
    const header = panel.docked.find((bar) => bar instanceof Toolbar)
    header?.setTitle(logoImage(logo))
  })
}

/** Closes what the user has opened from the menu's page: it must not outlive the login. */
function closeAllOverMenuPage(): void {
  const lowest = openPages().find((page) => !hasBurger(page))
  if (lowest) closePage(lowest)
}

function showFirstCard(): void {
  const { mainApp } = state
  mainApp?.setActiveItem(0)
  mainApp?.tabOf(mainApp.getComponent('logout_tab_id'))?.hide()
}

function removeLogoutRow(): void {
  const store = state.more_tab_panel?.store
  store?.removeAt(store.find('link', '#logout'))
}

function tapFirstEntry(): void {
  const list = state.app.nav?.component
  list?.fire('itemtap', list, 0, list.getRow(0), new Event('tap'))
  // The list ignores a tap right after another one, but a locked page must not stay.
  const first = list?.store.getAt(0)
  const isLockedOpen = !state.__introAuthVisible && appState.tabs.some((tab) => lock.needsLogin(tab))
  if (first && isLockedOpen) tiers.showBridgeChildPanelTab(first, { isSideMenu: true })
}
