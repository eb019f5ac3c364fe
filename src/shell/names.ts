import { calls, type Calls } from '../core/calls.ts'
import { publish, publishModule } from '../core/publish.ts'
import { state } from '../core/state.ts'
import { backgrounds, lowerPanels } from './appearance/backgrounds.ts'
import { colours } from './appearance/colours.ts'
import { styles } from './appearance/styles.ts'
import { tabStyles } from './appearance/tabStyles.ts'
import { theme } from './appearance/theme.ts'
import { appearance, rowClasses } from './appearance/values.ts'
import { BackButton, backButton } from './backButton.ts'
import { contentActions, contentHooks } from './contentActions.ts'
import { dispatch } from './dispatch.ts'
import { mainPanel } from './mainPanel.ts'
import { navigate } from './navigate.ts'
import { Stack, navigationStack } from './navigationStack.ts'
import { Orientation, orientation } from './orientation.ts'
import { childPanels } from './page.ts'
import { sideMenu } from './sideMenu.ts'
import { tabOpeners } from './tabOpeners.ts'
import { tiers } from './tiers.ts'

/** What patches, content and the native shell find of the frame and its look on the page. */
export function publishNames(): void {
  state.app.appearance = appearance
  for (const record of [styles, tabStyles, backgrounds, colours, rowClasses]) publish(record)

  publishModule('app', { theme })
  publishModule('app.appearance', { tab: lowerPanels })

  publish({ contentActions, navigationStack })
  for (const record of [mainPanel, dispatch, tiers, sideMenu, childPanels, contentHooks, tabOpeners])
    publish(record)
  publishModule('', { navigate, BackButton, backButton })
  publishModule('navigation', { Stack })
  publishModule('layout', { Orientation, orientation })
  Object.assign(calls, {
    tabBarVisible: (visible) => dispatch.tabBarVisible(visible),
    getHomeTab: () => mainPanel.getHomeTab(),
    getFirstTab: () => mainPanel.getFirstTab(),
    cacheTabChange: (change) => navigate.cacheTabChange(change),
    selectTab: (tab) => void navigate.selectTab(tab),
    changeToTabType: (type) => void navigate.changeToTabType(type),
    setBackStep: (step) => void (navigate.back_button_handler = step),
    showSideMenu: () => sideMenu.showSideMenu(),
    logout_clear_list: (answer) => sideMenu.logout_clear_list(answer),
  } satisfies Partial<Calls>)
}
