import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'

interface BannerOptions {
  position: 'top' | 'bottom' | 'none'
  tabbar_height: number
  headerbar_height: number
  width: number
  height: number
  /** Takes up the options of the banner opened last. */
  reopen: boolean
  action: 'open' | 'close'
  animation?: string
}

/** Keeps where the advert banner of the iOS shell belongs. No banner is shown. */
export const adverts = {
  current: { position: 'none' } as Partial<BannerOptions>,

  open(given: Partial<BannerOptions> = {}): void {
    if (!platformInfo.isNative(platformInfo.IOS)) return
    let options: Partial<BannerOptions> = {
      position: 'bottom',
      tabbar_height: state.tabbar_margin + 3,
      headerbar_height: state.headerbar_margin,
      width: state.app_width,
      height: state.app_height,
      reopen: false,
      action: 'open',
      ...given,
    }
    if (options.reopen) {
      options = adverts.current
      adverts.current = { position: 'none' }
    }
    if (options.action === 'open') adverts.current = options
  },

  move(options?: Partial<BannerOptions>): void {
    adverts.open(options)
  },

  close(options?: Partial<BannerOptions>): void {
    adverts.open({ animation: 'none', position: 'none', action: 'close', ...options })
  },

  /** Does nothing: without a banner the advert unit has no use. */
  setID(): void {},
}
