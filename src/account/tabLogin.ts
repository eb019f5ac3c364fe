import type { Tab } from '../core/types.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { lock } from '../shell/lock.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { tiers } from '../shell/tiers.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'

/** The login of a tab whose data comes from a service outside the builder's. It is apart from the user's session. */
export const tabLogin = {
  /** `position` is that of the tab on the bar. */
  async open(tab: Tab, type: string, position?: number): Promise<void> {
    const screen = await fetchScreen(import('./tabLoginForm.ts'))
    // Without the form the tab would lie open.
    if (screen) screen.openTabLogin(tab, type, position)
    else leaveForHome()
  },
}

/** Nobody may stay at the tab who has not logged in. One with such a login of its own would only ask for the same. */
export function leaveForHome(): void {
  if (!isSideNavigation()) {
    state.mainApp?.setActiveItem(state.indexHomeTab)
    return
  }
  const open = state.json_TabInfo?.tabs[0]?.pages?.filter(isOpenToAll) ?? []
  const next = open.find(({ name }) => name === 'index') ?? open[0]
  if (next) tiers.showBridgeChildPanelTab(next, { isSideMenu: true })
  else sideMenu.showSideMenu()
}

/** Whether a tab shows a page of the app, without any login. */
function isOpenToAll(tab: Tab): boolean {
  return !tab.login_api && !lock.needsLogin(tab) && !['webview', 'logout'].includes(tab.name)
}
