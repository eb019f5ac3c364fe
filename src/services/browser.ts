import type { ChildBrowser } from '../bridge/phone.ts'
import { calls } from '../core/calls.ts'
import type { Tab } from '../core/types.ts'

/**
 * Where a page shows: over the app, within the tab's area, outside the app or in place of it. "none" and a missing mode
 * mean "_overlay" in the native shell and "_external" elsewhere.
 */
export type BrowserMode = '_overlay' | '_inline' | '_external' | '_replace'

interface BrowserCloseOptions {
  close_animation?: 'none' | 'slide_left' | 'slide_right'
  /** In ms. */
  animation_speed?: number
}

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

/**
 * The in-app browser: shows web pages over, in or outside the app, one at a time. What opens them comes with the first
 * features (`webPages.ts`).
 */
export const browser = {
  /** From each opening to the next closing, also when the page has gone to a window of its own. */
  isOpen: false,
  /** How the last page was opened; null once `close` was called. */
  mode: null as BrowserMode | null,
  currentURL: false as string | false,
  /** What the about tab opens again when it is left. */
  returnToBrowser: false as unknown,
  /** The shell's browser or the web app's own, from the first opening on. */
  childBrowser: null as ChildBrowser | null,

  // What to run for the page that is open.
  onLocationChange(_url: string): void {},
  onClose(): void {},
  /** Runs after `onClose`, for one closing. Others replace it. */
  closeCallback(): void {
    console.log('close callback called')
  },

  /** True when a player has taken the address. */
  open(options: BrowserOpenOptions): true | undefined {
    return calls.openWebPage?.(options)
  },

  /** Opens an address that somebody outside the business has written. */
  openOutside(url: string): void {
    browser.open({ url, mode: '_external', open_animation: 'none', showLocationBar: true, isOutside: true })
  },

  /** Closes the page that lies over or in the app. */
  close(options: BrowserCloseOptions = {}): void {
    browser.mode = null
    try {
      browser.childBrowser?.close({ close_animation: 'slide_right', ...options })
    } catch (error) {
      console.warn(error)
    }
    browser.isOpen = false
  },
}

export function isWebAddress(address: string | null | undefined): address is string {
  return /^https?:/i.test(address ?? '')
}

/** For taps on texts from outside: their links open beside the player, whose page they would replace. */
export function openOutsideLink(event: Event): void {
  const address = event.target instanceof Element && event.target.closest('a')?.getAttribute('href')
  if (!address || !isWebAddress(address)) return
  event.preventDefault()
  browser.openOutside(address)
}
