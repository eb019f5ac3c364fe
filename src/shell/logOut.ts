import { appState } from '../core/appState.ts'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { userSession } from '../services/session.ts'
import { userProfile } from '../services/userProfile.ts'
import { alerts } from '../ui/alerts.ts'
import { contentHooks } from './contentActions.ts'
import { lock } from './lock.ts'
import { logoutEntry } from './logoutEntry.ts'
import { mainPanel } from './mainPanel.ts'
import { closePage, hasBurger, openPages } from './page.ts'
import { tiers } from './tiers.ts'

/**
 * The one way out, for every road that leads there. Features learn of it by `onUserChange`. The user comes to the app's
 * first screen, or `stays` on that of an open tab.
 */
export function logOut({ stays = false } = {}): void {
  // What lies below an open tab may ask for a login.
  const isBehindLogin =
    state.main_locked || appState.tabs.some((tab) => lock.isLocked(tab) || Boolean(tab.login_api))
  userSession.clearSession()
  if (stays && !isBehindLogin) {
    logoutEntry.hide()
    forgetProfile()
    return
  }

  const isSide = isSideNavigation()
  const isCrmPreview = local.getItem('previewApp_loginType') === 'CRM'
  const homeTab = state.app.tabs?.homeTab
  const isHomeLocked = Number(homeTab?.tab_locked) === 1
  if (isSide) closeAllOverMenuPage()
  else state.mainApp?.setActiveItem(0)
  logoutEntry.hide()
  if (isSide && !isCrmPreview && state.app.nav?.component) {
    const isHomeElsewhere = homeTab && homeTab.tabpos?.index !== 0
    if (state.main_locked && isHomeElsewhere && isHomeLocked) contentHooks.changetotab(homeTab.tab_id)
    else tapFirstEntry()
  }
  forgetProfile()
  if (state.main_locked || isHomeLocked) state.cachedButtonSelected = 0
  if (isSide && isCrmPreview) {
    registry.whenThere('exitAppPreview')
    alerts.alert('You are Logged out!')
  }
  setTimeout(() => {
    mainPanel.determineMainLocked()
    // A locked app asks for the next login; an open one may have its introduction to show.
    if (!state.hasIntroLogin) mainPanel.showAppIntroAuth()
  })
}

/** The account tab does it when there is one: its pages are built again. */
function forgetProfile(): void {
  if (!calls.logoutAccountPage?.()) userProfile.forget()
}

/** Closes what the user has opened from the menu's page: it must not outlive the login. */
function closeAllOverMenuPage(): void {
  const lowest = openPages().find((page) => !hasBurger(page))
  if (lowest) closePage(lowest)
}

function tapFirstEntry(): void {
  const list = state.app.nav?.component
  list?.fire('itemtap', list, 0, list.getRow(0), new Event('tap'))
  // The list ignores a tap right after another one, but a locked page must not stay, nor any in a locked app.
  const first = list?.store.getAt(0)
  const isLocked = state.main_locked_panel || appState.tabs.some((tab) => lock.needsLogin(tab))
  if (first && isLocked && !state.hasIntroLogin) tiers.showBridgeChildPanelTab(first, { isSideMenu: true })
}
