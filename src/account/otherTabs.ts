import { appState } from '../core/appState.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { SESSION_KEY, userSession } from '../services/session.ts'
import { lock } from '../shell/lock.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { login } from './loginWidget.ts'

/** The app may be open in several tabs of a browser: who logs in or out in one does so in all. */
export function followOtherTabs(): void {
  window.addEventListener('storage', ({ key }) => {
    if (key !== local._storageKey(SESSION_KEY)) return
    if (userSession.isLoggedIn()) login.LoginWidget.addLogoutButton()
    else sideMenu.logout_clear_list('yes')
  })
  // The browser's way back brings a page as it was left, and tells it nothing of what has happened since.
  window.addEventListener('pageshow', ({ persisted }) => {
    const shown = [...appState.tabs, state.main_locked_panel]
    if (persisted && shown.some((tab) => tab && lock.needsLogin(tab))) sideMenu.logout_clear_list('yes')
  })
}
