import { appState } from '../core/appState.ts'
import type { Feature } from '../core/feature.ts'
import type { IntroAuthOptions } from '../core/areas/account.ts'
import { calls } from '../core/calls.ts'
import { registry } from '../core/registry.ts'
import { state, type AppearanceValues } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { allPanels, Panel, type TabPanel } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'
import { mainPanel } from './mainPanel.ts'
import { navigationStack } from './navigationStack.ts'
import { childPanels } from './page.ts'

/**
 * A small app for unit tests. Tabs of the type "page" show panels, those of the type "silent" nothing; the tests of an area
 * bring its own feature:
 *
 *     const app = await openTestApp([page('1'), page('2', { name: 'course' })], { features: [courses] })
 *     app.setActiveItem(1)
 */
export const page = (tab_id: string, more: Partial<Tab> = {}): Tab => ({
  tab_id,
  name: 'page',
  label: `Page ${tab_id}`,
  tab_parent_id: '0',
  ...more,
})

export const feature: Feature = {
  tabTypes: {
    page: {
      bar: (tab) => dispatch.recycleWidget(tab.tab_id, { panel: new Panel({ title: tab.label }) }).panel,
      list(tab) {
        const panel = new Panel({ title: tab.label, fullscreen: true })
        childPanels.showMorePanel(panel)
        return dispatch.recycleWidget(tab.tab_id, { panel }).panel
      },
    },
    silent: { list: () => undefined },
  },
}

/** What lock screens were asked for; each comes up when it has a locked tab. */
export const asked: IntroAuthOptions[] = []

/** What the app's appearance says of its navigation. */
export function useNavigation(navigation_type: AppearanceValues['navigation_type']) {
  state.app.appearance = {
    navigation_type,
    get_tab_limit: () => 5,
    slideAnimationSpeed: 250,
    allowed_styled_docked_items: ['index'],
    nav_side_width: 65,
  }
}

export interface TestAppOptions {
  navigation?: AppearanceValues['navigation_type']
  features?: Feature[]
}

/** The app with its frame and its first card. */
export async function openTestApp(tabs: Tab[], options?: TestAppOptions): Promise<TabPanel> {
  await startTestApp(tabs, options)
  return mainPanel.createMainPanel()
}

/** The app as it is before its frame is built. */
export async function startTestApp(
  tabs: Tab[],
  { navigation = 'tabbar', features = [] }: TestAppOptions = {},
): Promise<void> {
  for (const panel of allPanels()) if (!panel.parent) panel.destroy()
  document.body.replaceChildren()
  // Movements end at once.
  Object.assign(Element.prototype, { animate: undefined })
  localStorage.clear()
  asked.length = 0
  appState.tabs = []
  navigationStack.items = []
  Object.assign(state, {
    mainApp: undefined,
    sideMenu: undefined,
    widgets: {},
    reloadFn: {},
    childPanels: [],
    moreTabStack: [],
    active_panel: undefined,
    prev_active_panel: undefined,
    overlay_View: undefined,
    global_tier_panel: undefined,
    currentTab: undefined,
    indexHomeTab: 0,
    lock_is_in_app: false,
    json_AboutInfo: {},
    json_AppearanceInfo: { page_colour: '#ffffff' },
    json_TabInfo: { tabs },
    json_Tab_buf: { tabs: tabs.flatMap((tab) => [tab, ...(tab.pages ?? [])]) },
  })
  state.app.tabs = { hasMore: tabs.some((tab) => tab.tab_id === 'more') }
  useNavigation(navigation)
  calls.introAuth = (options) => {
    asked.push(options)
    return { init: () => Boolean(options.lockedTab), addCallback: () => {}, back: () => false }
  }
  registry.use(
    [feature, ...features].map((one, position) => ({
      name: `test ${position}`,
      types: [],
      isCommon: true,
      load: () => Promise.resolve({ feature: one }),
    })),
  )
  await registry.loadCommon()
}
