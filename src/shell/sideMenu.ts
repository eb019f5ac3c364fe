import { state } from '../core/state.ts'
import { Toolbar, viewport, type Animation, type Panel } from '../screen/index.ts'
import { alerts } from '../ui/alerts.ts'
import { logoImage } from './appearance/theme.ts'
import { logOut } from './logOut.ts'
import { openPages } from './page.ts'

type MenuAnimation = Partial<Animation>

const slideIn: Animation = { type: 'slide', direction: 'right', duration: 500 }
/** The menu leaves the way it came. */
const slideOut: Animation = { ...slideIn, direction: 'left' }

/** The menu of side navigation and the pages that it swaps; besides, the question whether to log out. */
export const sideMenu = {
  showSideMenu(options: MenuAnimation = {}): void {
    if (!state.sideMenu?.isVisible()) state.sideMenu?.show({ ...slideIn, ...options })
  },

  /** It stays while there is no page beside it. */
  hideSideMenu(options: MenuAnimation = {}): void {
    if (!state.sideMenu?.isVisible() || openPages().length === 0) return
    state.sideMenu.hide({ ...slideOut, ...options })
    if (state.active_panel) state.active_panel.fire('reshow', state.active_panel)
  },

  showHideSideMenu(options?: MenuAnimation): void {
    if (state.sideMenu?.isVisible()) sideMenu.hideSideMenu(options)
    else sideMenu.showSideMenu(options)
  },

  /** Shows a page beside the menu, in place of the one before it. */
  showSideMenuPanel(panel: Panel, _panelId?: string): void {
    if (panel === state.prev_active_panel) {
      sideMenu.hideSideMenu()
      return
    }
    // Pages opened from the old one may lie over it.
    for (const old of openPages()) if (old !== panel) leave(old)
    if (panel.shown) panel.hide()
    panel.show()
    // The page came up in front of the menu, which is still to slide away.
    if (state.sideMenu?.isVisible()) viewport.open(state.sideMenu)
    // What opens from the very first page needs a way back, too.
    state.prev_active_panel ||= state.active_panel
    showLogo(panel)
    sideMenu.hideSideMenu({ delay: 250 })
  },

  /** Asks whether to log out. */
  logout_list(): void {
    new alerts.MessageBox({
      title: 'Logout',
      message: 'Are you sure you want to Logout ',
      buttons: [
        { text: 'Yes', itemId: 'yes', cls: 'button' },
        { text: 'No', itemId: 'no', cls: 'button' },
      ],
      callback: (answer) => sideMenu.logout_clear_list(answer),
    })
  },

  logout_clear_list(answer: string): void {
    if (answer === 'yes') logOut()
  },
}

function leave(panel: Panel): void {
  panel.hide({ type: 'fade', direction: 'right', duration: 500, onEnd: () => panel.destroy() })
}

/** Gives the home tab's page the app's logo for its title. */
function showLogo(panel: Panel): void {
  const logo = state.json_AppearanceInfo?.header_logo
  const tab = state.openedTab
  if (!logo || !tab || !tab.tabpos?.isHomeTab) return
  setTimeout(() => {
    const header = panel.docked.find((bar) => bar instanceof Toolbar)
    header?.setTitle(logoImage(logo))
  })
}
