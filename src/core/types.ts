/** The documents of the app definition, as far as the player's shared code reads them. */

/** One tab. The refined list and the downloaded list share these records. */
export interface Tab {
  tab_id: string
  /** The tab that holds it; "0", 0 or "" at top level. */
  tab_parent_id: string | number
  /** The tab type: "index", "menu", "tier", ... */
  name: string
  label: string
  link?: string
  image?: string
  icon?: string
  icon_mask?: string
  url?: string | null
  /** What the tab type shows: HTML, the JSON text of a form, a list of directory records, ... */
  tab_blob?: unknown
  /** The lock level; "0" is open. */
  tab_locked?: string | number
  tab_ads?: string
  bg?: string
  login_api?: unknown
  headerButtons?: Record<string, HeaderButtonOverride>
  add_fav?: string

  // Added by the player.
  tabpos?: { index: number; isOnTabbar: boolean; isHomeTab: boolean }
  pages?: Tab[]
  isAdd?: boolean
  useIcon?: string
  cls?: string

  /** What single tab types read besides; each checks what it finds. */
  [key: string]: unknown
}

/** How a tab changes one of its title-bar buttons. */
interface HeaderButtonOverride {
  label?: string | null
  rules?: Record<string, string | null>
  icon?: string
  style?: number | null
}

export interface TabList {
  tabs: Tab[]
}

export interface Currency {
  symbol?: string
  decimal_places?: string
  decimal_separator?: string | null
  thousands_separator?: string | null
  iso?: string
}

/** Business details and app settings. */
export interface AboutInfo {
  business_name?: string
  about_email?: string
  app_country_code?: string
  currency?: Currency[]
  app_locked?: string | number
  disclaimer?: string
  no_about_btn?: string
  no_preferences_btn?: boolean | number | string
  units_distance_metric?: boolean | string
  [key: string]: unknown
}

/** Colours, fonts and navigation. The style pass completes it in place, so later readers find every key. */
export interface AppearanceInfo {
  CDN_ROOT_URL?: string
  navigation_type?: string
  show_oddeven?: string
  page_colour?: string
  header_logo?: string
  [key: string]: unknown
}

export interface Position {
  lat?: number
  lon?: number
}

/** A tab to open at the next start. */
export interface TabChange {
  /** The app that the change is meant for; the one being played by default. */
  appcode?: string
  /** The id or the type of the tab. */
  tab?: string | number
  /** Opens the tabs that lead to it as well. */
  openTiers?: boolean
  expiry?: Date
}
