import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { dispatch } from './dispatch.ts'
import { mainPanel } from './mainPanel.ts'

export const lock = {
  isLocked(tab: Tab): boolean {
    return Number.parseInt(String(tab.tab_locked)) > 0
  },

  needsLogin(tab: Tab): boolean {
    return lock.isLocked(latest(tab)) && !userSession.isLoggedIn()
  },

  /**
   * Asks for the login in front of a tab; in an app whose first screen is locked, in front of the app. True when the
   * tab's own lock screen is up. `lockedTabPanel` is shown after the login.
   */
  ask(tab: Tab, lockedTabPanel?: Panel): boolean {
    mainPanel.determineMainLocked()
    if (state.main_locked_panel) {
      mainPanel.showAppIntroAuth()
      return false
    }
    return calls.introAuth?.({ lockedTab: latest(tab), lockedTabPanel }).init() ?? true
  },

  /** Keeps a page of a locked tab behind the login, whichever road has opened it. */
  cover(tab: Tab, page: Panel): void {
    if (page.destroyed || !page.shown || !lock.needsLogin(tab)) return
    if (!lock.afterwards(() => lock.cover(tab, page))) lock.ask(tab, page)
  },

  /** Runs a check once no lock screen is up any more. False when none is now. */
  afterwards(check: () => void): boolean {
    if (!state.__introAuthVisible || !state.__introAuthObject) return false
    state.__introAuthObject.addCallback(() => lock.afterwards(check) || check())
    return true
  },
}

/** Lists that were built before a refresh hold the tab as it was then. */
function latest(tab: Tab): Tab {
  return (tab.tab_id && dispatch.findTabById(state.json_Tab_buf?.tabs, tab.tab_id)) || tab
}
