import type { Component } from '../screen/component.ts'
import type { Field } from '../screen/fields.ts'
import type { List } from '../screen/list.ts'
import type { Panel } from '../screen/panel.ts'
import type { TabPanel } from '../screen/tabPanel.ts'
import type { IntroAuth } from './offers.ts'
import type { AboutInfo, AppearanceInfo, Currency, Position, Tab, TabList } from './types.ts'

/** A panel that some screen has left open, or nothing. */
type OpenPanel = Panel | null | undefined | false

/** A card that the bar has switched to or from, with its position at that time. */
export type BarCard = Component & { index?: number }

/** What `widgets` keeps: the widget of each id, replaced when it is built again. */
export interface Widget {
  panel?: Panel
  buttons?: unknown[]
  reload?(): void
}

/** The app as a whole: the player's version and what its parts hang on it. */
export interface App {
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
  app: { version: '6.21.2', isReady: false, about: {} } as App,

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
  json_MenuInfo: undefined as Record<string, unknown>[] | undefined,
  json_MenuCategory: undefined as Record<string, unknown>[] | undefined,
  json_LoyaltyInfo: undefined as unknown,
  json_GalleryInfo: undefined as unknown,
  json_VideoDirectory: undefined as unknown,
  json_DirectoryData: undefined as unknown,
  json_Address: undefined as unknown,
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
  g_f_isInternalTemplate: undefined as unknown,
  jsonLoyaltyLoadStatus: {} as Record<string, { isLoaded: boolean; name: string; tab_id: string }>,
  directoryListIdHasOneItem: false as false | Record<string, string>,
  cart_title: undefined as string | undefined,
  menu_title: undefined as string | undefined,
  is_cart_more: undefined as number | undefined,
  is_menu_more: undefined as number | undefined,
  /** When the page was loaded. */
  time: new Date(),
  adsPosition: '',

  // The position.
  defaultLoc: { lat: 53.085, lon: -5.6167 },
  /** Null before the first request, empty while one runs. */
  currentPosForDirectory: null as Position | null,

  // Which tab types the app has.
  cart_is_in_app: false,
  directory_is_in_app: false,
  directoryHead_is_in_app: false,
  blobFavorite_is_in_app: false,
  direction_is_in_app_maintabs: false,
  audio_streamer_is_in_app_maintabs: false,
  audio_streamer_is_first_tab: false,
  audio_streamer_first_tab_id: false as string | false,
  contacts_is_in_app: false,
  videodirectory_is_in_app: false,
  loyalty_is_in_app: false,
  lock_is_in_app: false,
  menu_is_in_app: undefined as number | undefined,
  gallery_is_in_app: undefined as number | undefined,
  news_is_in_app: undefined as Record<string, string> | undefined,
  event_is_in_app: undefined as boolean | undefined,
  shopping_is_in_app: undefined as number | undefined,
  shopping_Departments_is_in_app: undefined as number | undefined,
  shopping_Brands_is_in_app: undefined as number | undefined,
  shopping_Offers_is_in_app: undefined as number | undefined,
  shopping_basket_is_in_app: undefined as boolean | undefined,
  chart_is_in_app: false,
  analyticsprofile_is_in_app: false,
  messageCentre_is_in_app: false,
  fitnessTracker_is_in_app: false,
  foodDiary_is_in_app: false,
  facebook_is_in_app: [] as string[],
  tweeter_is_in_app: [] as string[],
  directoryReviewsEnabled: false,
  directory_cacheResults: true,

  // The frame and what is open in it.
  mainApp: undefined as TabPanel | undefined,
  /** Position on the bar of a home tab that is not the first tab. */
  indexHomeTab: 0,
  item_array_length: 0,
  main_locked: false,
  main_locked_panel: false as Tab | false,
  current_locked_tab_id: 0 as string | number,
  current_locked_tab_title: null as string | null,
  currentTab: undefined as Tab | undefined,
  sideMenu: undefined as Panel | undefined,
  more_tab_panel: undefined as (Panel & { store?: List<Tab>['store'] }) | undefined,
  active_panel: undefined as OpenPanel,
  prev_active_panel: undefined as OpenPanel,
  tapped_item_isInSideMenu: false,
  /** The tab opened last from a list. */
  __bridge_tabSelected: false as Tab | false,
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

  // Panels of single-screen tab types that were opened from a list.
  home_panel: undefined as OpenPanel,
  gallery_panel: undefined as OpenPanel,
  news_panel: undefined as OpenPanel,
  quiz_panel: undefined as OpenPanel,
  quizHistory_panel: undefined as OpenPanel,
  menu_panel: undefined as OpenPanel,
  cart_panel: undefined as OpenPanel,
  account_panel: undefined as OpenPanel,
  report_panel: undefined as OpenPanel,
  overlay_VideoPlayer: undefined as OpenPanel,
  overlay_VideoDirectory: undefined as OpenPanel,
  overlay_FitnessTracker: undefined as OpenPanel,
  overlay_FoodDiary: undefined as OpenPanel,
  overlay_BlobFavorite: undefined as OpenPanel,
  global_event_tab: undefined as unknown,
  global_detailsEvent_tab: undefined as unknown,
  global_dynamicContent: undefined as unknown,
  dynamicWidgetInApp: undefined as unknown,

  // People.
  login_formWithAPI: undefined as OpenPanel,
  accountpanel_is_inmore: 1,
  /** The account tab's page to open next: 0 details, 1 history, 2 loyalty. */
  cachedButtonSelected: null as number | null,

  // Content.
  home_tab_initialised: false,
  g_audio_for_blob: false as unknown,
  cover_slider: undefined as unknown,

  // Ordering.
  json_AddedItem: [] as unknown[],
  item_json_viewed: {
    arraySelectedOptions: [] as unknown[],
    options: [] as unknown[],
    ordered_price: 0,
    subcategory: null as string | null,
    category: '',
    cls: '',
    description: '',
    featured: '',
    id: '',
    image: '',
    name: '',
    note: '',
    price: '',
  },
  total_price: 0,
  items_value: 0,
  addToLoyalty: false as boolean | number,
  /** The offer for a first order, and which offer applies. */
  __first_offer: false as unknown,
  __offer: false as 'special_offer' | 'first_offer' | false,
  /** Until when a login leads back to the cart. */
  __cart_returnToCartAfterLogin: false as false | Date,
  str_html_cart_list: '',
  contact_form: undefined as unknown,
  str_order_type: undefined as string | undefined,
  delivery_time: 'asap',
  redeem_discount_value: 0,
  redeem_clicked: 0,
  str_prev_orders: undefined as string | undefined,
  total_ordered_price: 0,
  order_posted: 0,
  account_address_list: undefined as unknown,
  top_loyalty_panel: 0 as unknown,
  sub_menu_panel: {} as Record<string, Panel | undefined>,
  sub_category_menu_panel: undefined as OpenPanel,
  /** The menu's fields for its location, as many as are built. */
  locationSelectors: [] as Field[],
  array_ordered_ids_notshowed: [] as unknown[],

  // Directory and events.
  global_directoryWidget_tab: [] as Panel[],
  global_directoryFavourite_tab: undefined as OpenPanel,
  global_directorySearch: undefined as OpenPanel,
  global_directoryListSearch: undefined as OpenPanel,
  global_directoryMapBtn: false as unknown,
  global_directoryFavMapBtn: false as unknown,
  global_directoryListMapBtn: false as unknown,
  global_directory_map: null as OpenPanel,
  global_directionBtn: false as unknown,

  // Loyalty.
  global_loyalty_in_app: false as OpenPanel,
  global_moretierloyalty_in_app: false as OpenPanel,

  // Media, messages and owner tools.
  __streamingAudioPlayer: null as unknown,
  app_change_panel: undefined as unknown,
  global_messageCentreEditBtn: false as unknown,

  // Shop.
  json_DepartmentsData: undefined as unknown,
  json_BrandsData: undefined as unknown,
  json_OffersData: undefined as unknown,
  json_ProductsData: undefined as unknown,
  json_News_Shopping: {} as Record<string, unknown>,
  json_ProductAdded_forShopping: [] as unknown[],
  subMenuPanel_Departments: [] as Panel[],
  listMenuPanel_Products: undefined as unknown,
  Panel_ProductDetails: undefined as OpenPanel,
  active_panel_Shopping: undefined as OpenPanel,
  group_panel_Shopping: undefined as OpenPanel,
  list_products_basket: undefined as unknown,
  number_AddedItems_Shopping: 0,
  global_shopBasketBtns: false as unknown,

  // Charts and training.
  jsonChartAlerts: undefined as unknown,
  jsonAnalyticsProfile: undefined as unknown,
  json_FitnessTrackerData: undefined as unknown,
  json_MRWFoodDiaryData: undefined as unknown,

  // The lock screen.
  __introAuthVisible: false,
  __introAuthObject: undefined as IntroAuth | false | undefined,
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
