import { leave } from '../core/leave.ts'

export interface BrowserOpenOptions {
  url?: string
  mode?: '_overlay' | '_inline' | '_external' | '_replace' | 'none'
  open_animation?: 'none' | 'slide_left' | 'slide_right'
  /** In ms. */
  animation_speed?: number
  showLocationBar?: boolean
  onLocationChange?: ((url: string) => void) | undefined
  onClose?: (() => void) | undefined
  /** Ask before an external page opens. */
  external_page_prompt?: boolean
  /** Where the tap came from, as the simulator's warning counts it. */
  origin?: number
}

export const browser = {
  /** How the page that is open is shown; nothing when none is. */
  mode: undefined as BrowserOpenOptions['mode'],
  /** What the about tab opens again when it is left. */
  returnToBrowser: false as unknown,

  open({ url = 'false', mode }: BrowserOpenOptions): void {
    if (url === 'false') return
    if (mode === '_replace') leave.go(url)
    else leave.open(url)
  },

  /** Closes the page that lies over or in the app. */
  close(_options?: {
    close_animation?: 'none' | 'slide_left' | 'slide_right'
    animation_speed?: number
  }): void {
    browser.mode = undefined
  },
}
