import type { Feature } from '../core/feature.ts'
import type { IntroAuthOptions } from '../core/areas/account.ts'
import { calls } from '../core/calls.ts'
import { registry } from '../core/registry.ts'
import { state, type AppearanceValues } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel } from '../screen/index.ts'
import { childPanels } from './childPanels.ts'
import { dispatch } from './dispatch.ts'

/** A small app for unit tests: tabs of the type "page" show panels, those of the type "silent" nothing. */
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

export async function startTestApp(
  tabs: Tab[],
  navigation_type: AppearanceValues['navigation_type'] = 'tabbar',
) {
  document.body.replaceChildren()
  // Movements end at once.
  Object.assign(Element.prototype, { animate: undefined })
  localStorage.clear()
  asked.length = 0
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
  useNavigation(navigation_type)
  calls.introAuth = (options) => {
    asked.push(options)
    return { init: () => Boolean(options.lockedTab), addCallback: () => {}, back: () => false }
  }
  registry.use([{ name: 'test', types: 'common', load: () => Promise.resolve({ feature }) }])
  await registry.loadCommon()
}
