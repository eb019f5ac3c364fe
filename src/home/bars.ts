import { state } from '../core/state.ts'
import { classes, type Component } from '../screen/index.ts'
import { openPages } from '../shell/page.ts'

/**
 * The app's title bar and tab bar lie over the home tab, which shines through them, and beside any other screen. Only
 * bars that the app's look makes transparent move.
 */
export const bars = {
  setupTabbarAndHeaderBars(): void {
    document.querySelector('.app_fullscreen_panel')?.classList.add('home_panel_selected')
    bars.setupTabbarStyle()
    bars.setupHeaderbarStyle()
  },

  resetTabbarAndHeaderBars(): void {
    document.querySelector('.app_fullscreen_panel')?.classList.remove('home_panel_selected')
    bars.resetTabbarStyle()
    bars.resetHeaderbarStyle()
  },

  setupTabbarStyle(): void {
    if (isTransparent('tabbar_style')) bars.setDockedItemToOverlay(state.mainApp?.docked[1])
  },

  setupHeaderbarStyle(): void {
    if (isTransparent('headerbar_style')) bars.setDockedItemToOverlay(state.mainApp?.docked[0])
  },

  resetTabbarStyle(): void {
    if (isTransparent('tabbar_style')) bars.setDockedItemToUnderlay(state.mainApp?.docked[1])
  },

  resetHeaderbarStyle(): void {
    if (isTransparent('headerbar_style')) bars.setDockedItemToUnderlay(state.mainApp?.docked[0])
  },

  setDockedItemToOverlay(bar: Component | undefined): void {
    bar?.addCls(classes.dockedOverlay)
    if (bar) state.mainApp?.layout()
  },

  setDockedItemToUnderlay(bar: Component | undefined): void {
    bar?.removeCls(classes.dockedOverlay)
    if (bar) state.mainApp?.layout()
  },
}

export function isTransparent(style: 'tabbar_style' | 'headerbar_style'): boolean {
  return state.app.appearance?.[style] === 'transparent'
}

/** For who leaves the home tab, which may be too late: by now it may be on show again. */
export function takeBarsBack(): void {
  const card = state.mainApp?.activeItem
  if (card?.tabType !== 'index' || !card.isVisible() || openPages().length > 0)
    bars.resetTabbarAndHeaderBars()
}
