import { appState } from '../core/appState.ts'
import { isSideNavigation, state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Panel } from '../screen/index.ts'
import { lock } from '../shell/lock.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { childPanels, hasBurger, openPages } from '../shell/page.ts'
import { sideMenu } from '../shell/sideMenu.ts'

/** Closes the page that the login was in front of. */
export function leavePanel(panel: Panel | undefined, hide: () => void): void {
  // The tab counted as opened, and would be asked for again after a reload.
  if (panel && !hasBurger(panel)) childPanels.handleBackButtonTap(panel, hide)
  else {
    hide()
    state.moreTabStack.pop()
    appState.takeBack()
  }
  // It has not been on show, and must not come later.
  panel?.destroy()
}

/** Whether a tab can be seen without any login. The card of the logout has no tab. */
export function isOpenToAll(tab: Tab | undefined): boolean {
  return !!tab && !tab.login_api && !lock.needsLogin(tab)
}

/** Shows a card of the bar that is open to all: that of the home tab, if it is one or there is none. */
export function openFreeCard(): void {
  const { mainApp, indexHomeTab } = state
  const cards = mainApp?.items ?? []
  const home = cards[indexHomeTab]
  const card = [home, ...cards].find((one) => isOpenToAll(mainPanel.tabOf(one)))
  if (card) mainApp?.setActiveItem(card)
  // It asks for its own login. Chosen again, it would do so without end.
  else if (home && home !== mainApp?.activeItem) mainApp?.setActiveItem(home)
}

/** Shows what can be seen without the login. */
export function leaveLockedCard(): void {
  const active = mainPanel.tabOf(state.mainApp?.activeItem)
  // A program may have opened a locked card behind the login; without one it must not stay.
  if (active && lock.needsLogin(active)) openFreeCard()
  if (isSideNavigation()) {
    sideMenu.showSideMenu()
    return
  }
  // The switch to the locked tab has closed the web page that may be in it.
  afterSlide(() => {
    const page = openPages().at(-1)
    const card = state.mainApp?.activeItem
    if (page) page.fire('reshow', page)
    else if (card?.tabType === 'webview') card.fire('activate', card)
  })
}

/** Opens a tab of the bar after the login. */
export function selectTab(tab: Tab): void {
  const isWebPage = tab.name === 'webview'
  const { mainApp, returnToCartUntil } = state
  const before = mainApp?.activeItem
  const select = () => {
    // Not if a message has led elsewhere, or the user is back in the cart: the way there clears `returnToCartUntil`.
    if (mainApp?.activeItem !== before || state.returnToCartUntil !== returnToCartUntil) return
    const card = mainPanel.cardOf(tab)
    if (card) mainApp?.setActiveItem(card)
    // The switch to a locked web page tab has closed its page.
    if (isWebPage) mainApp?.activeItem?.fire('activate', mainApp.activeItem)
  }
  if (isWebPage && tab.browserType === '_overlay') select()
  else afterSlide(select)
}

function afterSlide(work: () => void): void {
  setTimeout(work, state.app.appearance?.slideAnimationSpeed ?? 250)
}
