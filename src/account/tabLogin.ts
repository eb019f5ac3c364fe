import type { Tab } from '../core/types.ts'
import { isSideNavigation, state } from '../core/state.ts'
import { lock } from '../shell/lock.ts'
import { mainPanel } from '../shell/mainPanel.ts'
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
    const cards = state.mainApp?.items ?? []
    const home = cards[state.indexHomeTab]
    const next = [home, ...cards].find((card) => isOpenToAll(mainPanel.tabOf(card))) ?? home
    if (next) state.mainApp?.setActiveItem(next)
    return
  }
  const pages = state.json_TabInfo?.tabs[0]?.pages ?? []
  // The others show no page of the app.
  const open = pages.filter((tab) => isOpenToAll(tab) && !['webview', 'logout'].includes(tab.name))
  const next = open.find(({ name }) => name === 'index') ?? open[0]
  if (next) tiers.showBridgeChildPanelTab(next, { isSideMenu: true })
  else sideMenu.showSideMenu()
}

/** Whether a tab can be seen without any login. The card of the logout has no tab. */
function isOpenToAll(tab: Tab | undefined): boolean {
  return !!tab && !tab.login_api && !lock.needsLogin(tab)
}
