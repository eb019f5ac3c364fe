import type { Component } from '../screen/component.ts'
import type { Item } from '../screen/create.ts'
import type { Panel } from '../screen/panel.ts'
import type { Offers } from './offers.ts'
import type { Tab } from './types.ts'

/** How one tab type is shown. */
export interface WidgetType {
  /** Builds the card of a tab on the bar; nothing when this tab gives no card. */
  bar?(tab: Tab): Item | undefined
  /** Shows the tab over the current screen and returns its panel, or nothing if it showed none in the app. */
  list?(tab: Tab, fromSideMenu: boolean): Panel | false | undefined
}

/** All that the core and the shell know of an area of features. */
export interface Feature {
  /** Puts its public names on the page. Called first, once. */
  publish?(): void
  widgets?: Record<string, WidgetType>
  /** A tab list came, at the start or by a refresh: set flags, start requests. Gets the tabs of its types. */
  prefetch?(tabs: Tab[]): void
  /** What the first screens still lack, as the console line says it. */
  missing?(): string | undefined
  /** The frame stands and the mask is gone, no page is open yet: bring back the cart, badges, a staff lock. */
  restore?(): void
  /** Buttons of the shared title bar for its card; undefined for the usual ones. */
  titleBar?(card: Component, tab: Tab | undefined): Item[] | undefined
  /** The bar changes cards; locks are passed, open panels closed: stop sound, reload lists. */
  onTabSwitch?(to: Component, from: Component | undefined): void
  /** Functions for code that can't import this feature. */
  offers?: Partial<Offers>
}
