import type { Tab } from '../core/types.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { navigate } from '../shell/navigate.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'

/** The login of a tab whose data comes from a service outside the builder's. It is apart from the user's session. */
export const tabLogin = {
  /** `position` is that of the tab on the bar. */
  async open(tab: Tab, type: string, position?: number): Promise<void> {
    const screen = await fetchScreen(import('./tabLoginForm.ts'))
    // Without the form the tab would lie open.
    if (screen) screen.openTabLogin(tab, type, position)
    else leaveForHome(tab)
  },
}

/** Nobody may stay at a tab who has not logged in to it. When that is the home tab, the side menu leads on. */
export function leaveForHome(closed: Tab): void {
  const home = mainPanel.getHomeTab()
  if (!isSideNavigation()) state.mainApp?.setActiveItem(state.indexHomeTab)
  else if (home && home.tab_id !== closed.tab_id) navigate.selectTab(home.tab_id)
  else sideMenu.showSideMenu()
}
