import type { Component } from '../screen/component.ts'
import type { Item } from '../screen/create.ts'
import type { Panel } from '../screen/panel.ts'
import type { Calls } from './calls.ts'
import type { Tab } from './types.ts'

/** How one tab type is shown. */
export interface TabType {
  /** Builds the card of a tab on the bar; nothing when this tab gives no card. */
  bar?(tab: Tab): Item | undefined
  /** Shows the tab over the current screen and returns its panel, or nothing if it showed none in the app. */
  list?(tab: Tab, fromSideMenu: boolean): Panel | false | undefined
  /**
   * The buttons of its title bar, of the card and of the child panel alike; undefined for the usual ones. What stands
   * before a spacer keeps left. `card` is there while the tab is on the bar.
   */
  buttons?(tab: Tab | undefined, card?: Component): Item[] | undefined
}

export interface UserChange {
  /** The one before has logged out, and so what they have typed goes. A visitor who logs in keeps it. */
  hasLeft: boolean
}

/**
 * All that the core and the shell know of an area of features. Its functions are called through `registry.ask`: one that
 * throws is reported, and the app goes on without that part.
 */
export interface Feature {
  /** Puts its public names on the page. Called first, once. */
  publish?(): void
  tabTypes?: Record<string, TabType>
  /**
   * A tab list came, at the start or by a refresh: start requests. Gets the tabs of its types. Gives a promise of their end
   * when the start may wait for them.
   */
  prefetch?(tabs: Tab[]): unknown
  /**
   * What the first screens still lack, as the console line says it. The start waits for it until the requests of `prefetch`
   * have ended, and for some seconds at most: a tab must be able to ask for its data again.
   */
  missing?(): string | undefined
  /**
   * The frame stands: put back what an earlier run has left. It may open panels and ask. No page is open yet, but on a
   * phone's first start.
   */
  restore?(): void
  /** The bar changes cards; locks are passed, open panels closed: stop sound, reload lists. */
  onTabSwitch?(to: Component, from: Component | undefined): void
  /** Somebody has logged in or out: forget what belongs to the one before. */
  onUserChange?(change: UserChange): void
  /** Functions for code that can't import this feature. */
  calls?: Partial<Calls>
}
