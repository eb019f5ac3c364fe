import { appState } from '../core/appState.ts'
import { whileBlocked } from '../core/blocked.ts'
import { calls } from '../core/calls.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { isSideNavigation, state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { mayLieUnderBars } from './navigate.ts'
import { navigationStack } from './navigationStack.ts'
import { openPanels } from './openPanels.ts'
import { sideMenu } from './sideMenu.ts'

/** How long a closed panel is still on its way. */
const leavingTime = 300

const backForm = { backButtonText: 'Back', backButtonHtml: '', backButtonCls: 'button' }
const burgerForm = {
  backButtonText: '',
  backButtonHtml: '<span class="fa">\uf0c9</span>',
  backButtonCls: 'button-burger',
}

/** Full-screen panels with a title bar of their own, opened over the current tab or beside the side menu. */
export const childPanels = {
  /** Decides whether the child panel that is built next gets a back button or the side menu's burger. */
  updateBackButtonAttributes(fromSideMenu = false): void {
    state.tapped_item_isInSideMenu = fromSideMenu
    const isFirstPage = nothingShownYet() && !state.backButtonHtml
    const isBurger = isFirstPage || fromSideMenu || isMenuOpen()
    Object.assign(state, isBurger ? burgerForm : backForm)
  },

  /** Presents a child panel. Pages of the side menu come on the next turn, when the dispatch has noted them. */
  showMorePanel(panel: Panel, _panelId?: string): void {
    // With the burger it belongs to the menu, also when nobody had to open that.
    const isPage = nothingShownYet() || isMenuOpen() || hasBurger(panel)
    openPanels.add(panel)
    if (!isPage) {
      childPanels.showTabmenuPanel(panel)
      return
    }
    setTimeout(() => {
      if (!state.__introAuthVisible) {
        sideMenu.showSideMenuPanel(panel)
        return
      }
      // Whoever put up the lock screen shows the panel after the login. The menu must not lie open below it then.
      state.sideMenu?.hide()
      state.active_panel = state.prev_active_panel
      state.prev_active_panel = undefined
    })
  },

  showTabmenuPanel(panel: Panel): void {
    panel.hide()
    panel.show({ type: 'slide', duration: 500 })
  },

  /**
   * What the left button of a child panel does. `hide` is the widget's own way to close, with its clean-up; `tab` is for
   * a panel that may not be the last one opened.
   */
  handleBackButtonTap(panel: Panel, hide?: () => void, tab?: Tab): void {
    if (mayLieUnderBars()) calls.setupTabbarAndHeaderBars?.()
    if (hasBurger(panel)) {
      sideMenu.showHideSideMenu()
      return
    }
    if (hide) hide()
    else panel.hide({ type: 'slide', direction: 'right' })
    // The second of two quick taps would meet the button below.
    void whileBlocked(new Promise((done) => setTimeout(done, leavingTime)))

    navigationStack.removeLastItem()
    const last = navigationStack.getLastItem()
    if (last) {
      state.prev_active_panel = panel
      state.active_panel = last.element
    }
    appState.popChildTab(tab)
    // The bottom of the chain stays.
    if (state.moreTabStack.length > 1) {
      state.moreTabStack.pop()
      simulatorCommunicator.sendMessage({ event: 'tabChange', tabId: state.moreTabStack.at(-1) })
    } else simulatorCommunicator.sendMessage({})
  },
}

function nothingShownYet(): boolean {
  return !state.prev_active_panel && isSideNavigation()
}

function isMenuOpen(): boolean {
  return state.sideMenu?.isVisible() ?? false
}

/** A page of the side menu has the menu's button, all other child panels a way back. */
export function hasBurger(panel: Panel): boolean {
  return panel.el.querySelectorAll('.button-burger').length === 1
}
