import { offers } from '../core/offers.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { mainPanel } from './mainPanel.ts'

export const lock = {
  isLocked(tab: Tab): boolean {
    return Number.parseInt(String(tab.tab_locked)) > 0
  },

  needsLogin(tab: Tab): boolean {
    return lock.isLocked(tab) && !userSession.isLoggedIn()
  },

  /**
   * Asks for the login in front of a tab; in an app that is locked as a whole, in front of the app. True when the tab's
   * own lock screen is up. `lockedTabPanel` is shown after the login.
   */
  ask(lockedTab: Tab, lockedTabPanel?: Panel): boolean {
    mainPanel.determineMainLocked()
    if (state.main_locked) {
      mainPanel.showAppIntroAuth()
      return false
    }
    return offers.introAuth?.({ lockedTab, lockedTabPanel }).init() ?? true
  },

  /** Runs a check once the lock screen that is up has closed. False when none is. */
  afterwards(check: () => void): boolean {
    if (!state.__introAuthVisible || !state.__introAuthObject) return false
    state.__introAuthObject.addCallback(check)
    return true
  },
}
