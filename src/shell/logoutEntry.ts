import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { userSession } from '../services/session.ts'

/** The one way to log out that the navigation offers: a row of the more list or side menu, or a tab where there is none. */
export const logoutEntry = {
  /** Shows it to whoever can log out. Safe to call at any time. */
  show(): void {
    const { mainApp } = state
    if (isSomebodyLoggedIn() && logoutEntry.isListed()) addRow()
    if (!mainApp || isSideNavigation() || !needsTab()) return
    const item = calls.logoutTabPanel?.()
    const card = mainApp.getComponent('logout_tab_id') ?? (item && mainApp.add(item))
    mainApp.tabOf(card)?.show()
  },

  hide(): void {
    const { mainApp, more_tab_panel: more } = state
    mainApp?.tabOf(mainApp.getComponent('logout_tab_id'))?.hide()
    more?.store?.removeAt(more.store.find('link', '#logout'))
  },

  /** Whether it has its place in the more list, and nowhere else. */
  isListed(): boolean {
    return Boolean(state.lock_is_in_app && state.app.tabs?.hasMore)
  },
}

/** Somebody has logged in to the app, or to a tab with a login of its own. */
function isSomebodyLoggedIn(): boolean {
  return userSession.isLoggedIn() || Boolean(local.getItem('login_user'))
}

/** The preview of a customer system is left by its logout, whoever is logged in. */
function needsTab(): boolean {
  if (local.getItem('previewApp_loginType') === 'CRM') return true
  const isOffered = state.lock_is_in_app && !settings.appcode.includes('actionlist')
  return isSomebodyLoggedIn() && Boolean(isOffered) && !state.app.tabs?.hasMore
}

function addRow(): void {
  const store = state.more_tab_panel?.store
  if (!store || store.find('link', '#logout') >= 0) return
  const row = calls.logoutTabMoreConfig?.()
  if (row) store.add(row)
}
