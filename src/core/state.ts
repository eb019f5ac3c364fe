import { version } from '../../package.json'
import type { Component } from '../screen/component.ts'
import type { List } from '../screen/list.ts'
import type { Panel } from '../screen/panel.ts'
import type { TabPanel } from '../screen/tabPanel.ts'
import { orderingState } from './areas/ordering.ts'
import { accountState } from './areas/account.ts'
import { contentState } from './areas/content.ts'
import { directoryState } from './areas/directory.ts'
import { eventsState } from './areas/events.ts'
import { formsState } from './areas/forms.ts'
import { loyaltyState } from './areas/loyalty.ts'
import { mediaState } from './areas/media.ts'
import { messagesState } from './areas/messages.ts'
import { shopState } from './areas/shop.ts'
import { trainingState } from './areas/training.ts'
import { chartsState } from './areas/charts.ts'
import type { AboutInfo, AppearanceInfo, Currency, Position, Tab, TabList } from './types.ts'

/** A panel that some screen has left open, or nothing. */
export type OpenPanel = Panel | null | undefined | false

/** A card that the bar has switched to or from, with its position at that time. */
type BarCard = Component & { index?: number }

/** A screen of a tab, as `widgets` keeps it by its id. One that is built again takes its place. */
export interface Widget {
  panel?: Panel
  buttons?: unknown[]
  reload?(): void
}

/** The app as a whole: the player's version and what its parts hang on it. */
interface App {
  version: string
  /** Loading and initialisation are over. */
  isReady: boolean
  about: { json?: AboutInfo }
  tabs?: { data?: Tab[]; homeTab?: Tab; hasMore?: boolean; newcard?: BarCard; oldcard?: BarCard }
  appearance?: AppearanceValues
  mask?: unknown
  /** The side menu's list. */
  nav?: { component?: List<Tab> }
}

/** Values derived from the appearance document. */
export interface AppearanceValues {
  navigation_type: 'tabbar' | 'side' | 'external'
  get_tab_limit(): number
  slideAnimationSpeed: number
  /** Tab types whose title bar and tab bar may lie over the content. */
  allowed_styled_docked_items: string[]
  nav_side_width: number
  [key: string]: unknown
}

/**
 * The variables that several areas share, with their values before the app definition has arrived. They are on the
 * page by these names, and old patches and content read them there: read them here at each use, never keep a copy.
 */
export const state = {
  app: { version, isReady: false, about: {} } as App,
  // The device.
  device_uuid: 'dev',
  device_token: false as string | false,
  app_ready: false,
  // The window, in CSS pixels.
  app_height: 0,
  app_width: 0,
  app_content_height: 0,
  tabbar_margin: 58,
  tabbar_margin_px: '58px',
  headerbar_margin: 40,
  iOS7header: 0,
  // The app definition.
  json_AppearanceInfo: undefined as AppearanceInfo | null | undefined,
  json_AboutInfo: undefined as AboutInfo | null | undefined,
  json_Tab_buf: undefined as TabList | null | undefined,
  json_TabInfo: undefined as TabList | undefined,
  show_oddeven: undefined as string | undefined,
  currency: {} as Currency | '',
  /** The saved tab list has been read: the app runs on what it had. */
  is_running_in_offline: false,
  app_firstLoad: true,
  /** Seconds left for the data of the first screens. */
  app_loading_timout: 15,
  load_error_timer: false as number | false,
  /** What to refresh, by tab id, when the tab list has been downloaded again. */
  reloadFn: {} as Record<string, { fn?: () => void; ctx?: object }>,
  tabsIDs_in_app: [] as string[],
  global_more_tab: undefined as Tab | undefined,
  adsPosition: '',
  // The position.
  defaultLoc: { lat: 53.085, lon: -5.6167 },
  /** Null before the first request, empty while one runs. */
  currentPosForDirectory: null as Position | null,
  lock_is_in_app: false,
  // The frame and what is open in it.
  mainApp: undefined as TabPanel | undefined,
  /** Position on the bar of a home tab that is not the first tab. */
  indexHomeTab: 0,
  item_array_length: 0,
  main_locked: false,
  main_locked_panel: false as Tab | false,
  currentTab: undefined as Tab | undefined,
  sideMenu: undefined as Panel | undefined,
  more_tab_panel: undefined as (Panel & { store?: List<Tab>['store'] }) | undefined,
  active_panel: undefined as OpenPanel,
  prev_active_panel: undefined as OpenPanel,
  tapped_item_isInSideMenu: false,
  /** The tab opened last from a list. */
  openedTab: false as Tab | false,
  backButtonText: 'Back',
  backButtonHtml: '',
  backButtonCls: 'button',
  moreTabStack: [] as string[],
  childPanels: [] as Panel[],
  widgets: {} as Record<string, Widget>,
  overlay_View: undefined as OpenPanel,
  overlaypanel_index: 0,
  component_logo: undefined as unknown,
  global_tier_panel: undefined as Panel | Panel[] | undefined,
  previewStateTabId: undefined as string | undefined,
  previewStateTabType: undefined as string | undefined,

  ...orderingState,
  ...accountState,
  ...contentState,
  ...directoryState,
  ...eventsState,
  ...formsState,
  ...loyaltyState,
  ...mediaState,
  ...messagesState,
  ...shopState,
  ...trainingState,
  ...chartsState,
}

/** The app's top tabs stand in a menu at the side, and there is no tab bar. */
export function isSideNavigation(): boolean {
  return state.app.appearance?.navigation_type === 'side'
}

/** The window's size, and the height between the title bar and the tab bar. */
export function measureWindow(): void {
  state.app_height = window.innerHeight
  state.app_width = window.innerWidth
  state.app_content_height = state.app_height - 58 - 40
}
