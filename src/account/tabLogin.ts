import type { Tab } from '../core/types.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { tiers } from '../shell/tiers.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { isOpenToAll, openFreeCard } from './behindLogin.ts'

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
    openFreeCard()
    return
  }
  const pages = state.json_TabInfo?.tabs[0]?.pages ?? []
  // The others show no page of the app.
  const open = pages.filter((tab) => isOpenToAll(tab) && !['webview', 'logout'].includes(tab.name))
  const next = open.find(({ name }) => name === 'index') ?? open[0]
  if (next) tiers.showBridgeChildPanelTab(next, { isSideMenu: true })
  else sideMenu.showSideMenu()
}
