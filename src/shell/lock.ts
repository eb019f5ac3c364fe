import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Component, Panel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { dispatch, reveal } from './dispatch.ts'
import { mainPanel } from './mainPanel.ts'
import { closePage, hasBurger, openPages } from './page.ts'

/** The tabs that pages belong to. */
const guarded = new WeakMap<Panel, Tab>()

/** Pages that come on show once a lock screen has closed. */
const waiting = new WeakSet<Panel>()

/** The screen comes to rest first: a logout may lead to a lock screen, and a login to another tab. In ms. */
const restTime = 300
let asking: ReturnType<typeof setTimeout> | undefined

/** The card or page for whose own login the user was asked last. */
let askedFor: Component | undefined

/**
 * Tabs that ask for a login. A page of such a tab can't come on show before it, whoever shows the page: `createPage` and
 * the dispatch put it under `guard`. A card on the bar is kept closed by the tab switch.
 */
export const lock = {
  isLocked(tab: Tab): boolean {
    return Number.parseInt(String(tab.tab_locked)) > 0
  },

  needsLogin(tab: Tab): boolean {
    return lock.isLocked(latest(tab)) && !userSession.isLoggedIn()
  },

  /** Whether the tab has a login of its own that is missing. The phone may have lost its password; either may be empty. */
  lacksOwnLogin({ login_api }: Tab): boolean {
    const login = [local.getItem('login_user'), protectedStore.getItem('login_password')]
    return Boolean(login_api) && login.includes(null)
  },

  /**
   * Asks for the login of its own that the tab on show may have, behind any lock screen; that of another tab goes. Called
   * whenever another tab may have come on show.
   */
  askForTabLogin(): void {
    clearTimeout(asking)
    asking = setTimeout(() => {
      if (!lock.afterwards(() => lock.askForTabLogin())) askForLoginOfShown()
    }, restTime)
  },

  /**
   * Asks for the login in front of a tab; in an app whose first screen is locked, in front of the app. True when the
   * tab's own lock screen is up, or could not be drawn: the tab stays closed. `lockedTabPanel` is shown after the login.
   */
  ask(tab: Tab, lockedTabPanel?: Panel): boolean {
    try {
      mainPanel.determineMainLocked()
      if (state.main_locked_panel) {
        mainPanel.showAppIntroAuth()
        return false
      }
      return calls.introAuth?.({ lockedTab: latest(tab), lockedTabPanel }).init() ?? true
    } catch (error) {
      console.warn('The login could not be shown', error)
      alerts.alertSorry('Could not complete the login at this time. Please try again later.')
      return true
    }
  },

  /** Keeps the page of a tab off the screen until the tab is open to its reader. */
  guard(tab: Tab, page: Panel): void {
    if (guarded.has(page)) return
    guarded.set(page, tab)
    page.mayShow = () => mayShow(tab, page)
    page.on('show', () => lock.askForTabLogin())
    if (!page.shown) return
    // Old widgets and patches show what they have built before anybody can look at it.
    if (lock.needsLogin(tab)) {
      page.hide()
      page.show()
    } else lock.askForTabLogin()
  },

  /** Whether a page has to wait for a login. */
  keepsClosed(page: Panel): boolean {
    const tab = guarded.get(page)
    return tab !== undefined && lock.needsLogin(tab)
  },

  /** Closes what only a logged-in user could open, and what lies above it: no way back must lead there. */
  closeLeftOpen(): void {
    const left = openPages().filter((page) => lock.keepsClosed(page))
    const lowest = left.find((page) => !hasBurger(page))
    if (lowest) closePage(lowest)
    // The menu's page has nothing below it: the menu puts another in its place.
    for (const page of left) if (hasBurger(page)) page.hide()
  },

  /** Runs a check once no lock screen is up any more. False when none is now. */
  afterwards(check: () => void): boolean {
    if (!state.hasIntroLogin || !state.introLogin) return false
    state.introLogin.addCallback(() => lock.afterwards(check) || check())
    return true
  },
}

function askForLoginOfShown(): void {
  const { mainApp, login_formWithAPI: form } = state
  const page = openPages().at(-1)
  const shown = page ?? mainApp?.activeItem
  if (form && form.shown) {
    if (shown === askedFor) return
    form.hide()
  }
  const tab = page ? guarded.get(page) : mainPanel.tabOf(shown)
  if (!shown || !tab || !lock.lacksOwnLogin(tab)) return
  askedFor = shown
  calls.openTabLogin?.(latest(tab), tab.name, page ? undefined : mainApp?.items.indexOf(shown))
}

function mayShow(tab: Tab, page: Panel): boolean {
  if (!lock.needsLogin(tab)) return true
  if (waiting.has(page)) return false
  waiting.add(page)
  const isUp = Boolean(state.hasIntroLogin)
  const hasOwnScreen = !isUp && lock.ask(tab, page)
  const showAgain = () => {
    waiting.delete(page)
    reveal(page)
    // Its own lock screen tells it by itself.
    if (page.shown && !hasOwnScreen) page.fire('unlock', page)
  }
  if (!lock.afterwards(showAgain)) queueMicrotask(() => giveUp(page))
  return false
}

/** There was no login to wait for: the tab has not opened. Whoever opened it has noted it by now. */
function giveUp(page: Panel): void {
  waiting.delete(page)
  if (!hasBurger(page)) closePage(page)
  page.destroy()
}

/** Lists that were built before a refresh hold the tab as it was then. */
function latest(tab: Tab): Tab {
  return (tab.tab_id && dispatch.findTabById(state.json_Tab_buf?.tabs, tab.tab_id)) || tab
}
