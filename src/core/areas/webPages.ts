import type { Files } from '../../bridge/phone.ts'
import type { Tab } from '../types.ts'

/**
 * Where a page shows: over the app, within the tab's area, outside the app or in place of it. "none" and a missing mode
 * mean "_overlay" in the native shell and "_external" elsewhere.
 */
export type BrowserMode = '_overlay' | '_inline' | '_external' | '_replace'

export interface BrowserOpenOptions {
  /** Without an address, the shell shows its page again. */
  url?: string
  mode?: BrowserMode | 'none' | undefined
  /** The tab whose page it is. */
  tab?: Tab | undefined
  /** Place and size of the shell's browser, and the room it leaves for the bars. */
  x?: number
  y?: number
  width?: number
  height?: number
  headerbar_height?: number
  /** The room for the tab bar, and the height of the bar below a web overlay: 0 for none. */
  tabbar_height?: number
  open_animation?: 'none' | 'slide_left' | 'slide_right'
  /** In ms. */
  animation_speed?: number
  showLocationBar?: boolean
  /** Told of each page that it reaches, the first one included. */
  onLocationChange?: ((url: string) => void) | null | undefined
  onClose?: (() => void) | null | undefined
  /** Ask before an external page opens. */
  external_page_prompt?: boolean
  /** The address comes from outside the business: the page is not told who the user is. */
  isOutside?: boolean
  /** Where the tap came from, as the simulator's warning counts it. */
  origin?: number
}

export interface ShareOptions {
  shareMessage?: string | null | undefined
  /** Title or subject. */
  shareTitle?: string | null | undefined
  /** Addresses of files to attach, in the native shell. */
  fileOrFileArray?: Files | undefined
  /** The app's own share address by default. */
  shareLink?: string | null | undefined
}

/** What the in-app browser and the ways to share do for code that can't import them. */
export interface WebPageCalls {
  /** Opens a web page, as `browser.open` does. */
  openWebPage(options: BrowserOpenOptions): true | undefined
  /** The user's e-mail address has come: web pages may ask for it. */
  updateWebPages(): void
  socialShare(options: ShareOptions): void
  shareViaSMS(options: ShareOptions): void
}
