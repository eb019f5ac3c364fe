import type { ChildBrowser } from '../bridge/phone.ts'
import type { BrowserMode, BrowserOpenOptions } from '../core/areas/webPages.ts'
import { calls } from '../core/calls.ts'
import { withCode } from '../ui/withCode.ts'

export type { BrowserMode, BrowserOpenOptions }

interface BrowserCloseOptions {
  close_animation?: 'none' | 'slide_left' | 'slide_right'
  /** In ms. */
  animation_speed?: number
}

/** How late a shell tells that a page has closed, in ms. */
const longestClosing = 2000

/**
 * The in-app browser: shows web pages over, in or outside the app, one at a time. What opens them comes later
 * (`webPages.ts`).
 */
export const browser = {
  /** From each opening to the next closing, also when the page has gone to a window of its own. */
  isOpen: false,
  /** How the last page was opened; null once `close` was called. */
  mode: null as BrowserMode | null,
  currentURL: false as string | false,
  /** Until then the shell may still tell of a page that `close` has closed. In ms since 1970. */
  closingUntil: 0,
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
    let isTaken: true | undefined
    withCode('browser', () => (isTaken = calls.openWebPage?.(options)))
    return isTaken
  },

  /** Opens an address that somebody outside the business has written. */
  openOutside(url: string): void {
    browser.open({ url, mode: '_external', open_animation: 'none', showLocationBar: true, isOutside: true })
  },

  /** Closes the page that lies over or in the app. */
  close(options: BrowserCloseOptions = {}): void {
    const isInApp = browser.isOpen && browser.mode !== '_external'
    if (isInApp && browser.childBrowser) browser.closingUntil = Date.now() + longestClosing
    browser.mode = null
    browser.isOpen = false
    try {
      browser.childBrowser?.close({ close_animation: 'slide_right', ...options })
    } catch (error) {
      console.warn(error)
    }
  },
}
