import { appState } from '../core/appState.ts'
import { calls } from '../core/calls.ts'
import { isSideNavigation, state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { allPanels, Panel, type AnimationOption, type Item, type PanelConfig } from '../screen/index.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { button } from '../ui/button.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { accentOn, inkOn } from './appearance/accent.ts'
import { declarations, on } from './appearance/css.ts'
import { lock } from './lock.ts'
import { mayLieUnderBars } from './navigate.ts'
import { navigationStack } from './navigationStack.ts'
import { sideMenu } from './sideMenu.ts'

export interface PageConfig extends PanelConfig {
  /** The tab that it belongs to, for its background and the look of its back button. */
  tab?: Tab | undefined
  /** Title-bar items after the back button. What stands before a spacer keeps left. */
  buttons?: Item[] | undefined
  /** Stands in place of the back button, such as the "Cancel" of a form. */
  back?: Item | undefined
}

/** How long the bars below wait for a page to slide in. */
const comingTime = 400

/** The tabs that the dispatch has opened as pages: each is a step of the way back. */
const steps = new WeakMap<Panel, Tab>()

/** What some screens do in place of a plain hide when the user goes back. */
const ownWaysOut = new WeakMap<Panel, () => void>()

/**
 * Opens a page over what is on show: a detail, a form, a cart. Its back button closes it, and so do the phone's back key,
 * another tab and a logout; then it is gone. `onClose` runs once, however it closed. A page that must not simply close when
 * the user goes back says in `onBack` what it does.
 *
 *     const page = openPage({ tab, title: course.title, items: [details], onClose: () => list.load() })
 *     closePage(page)
 */
export function openPage({
  onClose,
  onBack,
  animation,
  ...config
}: PageConfig & { onClose?: () => void; onBack?: () => void; animation?: AnimationOption }): Panel {
  const back = button.createBackConfig({
    tab_json: config.tab,
    preventBurgerButton: true,
    handler: () => childPanels.handleBackButtonTap(panel),
  })
  const panel = createPage({
    back,
    scroll: true,
    destroyOnHide: true,
    bodyStyle: pageBackground(config.tab),
    // Text and buttons keep off its edges. A page with a class has a look of its own.
    cls: 'plain_page',
    ...config,
  })
  if (onClose) {
    let isClosed = false
    const close = () => {
      if (isClosed) return
      isClosed = true
      onClose()
    }
    // A page that nobody has logged in for has never been on show.
    panel.on('hide', close).on('destroy', close)
  }
  if (onBack) ownWaysOut.set(panel, onBack)
  listWhileOpen('childPanels', panel)
  childPanels.showTabmenuPanel(panel, animation)
  return panel
}

/** Puts a page into a list that patches read, too. Whoever stays in a tab opens hundreds: those that have closed must go. */
export function listWhileOpen(
  name: 'childPanels' | 'global_directoryWidget_tab' | 'subMenuPanel_Departments',
  page: Panel,
): void {
  state[name].push(page)
  page.on('destroy', () => (state[name] = state[name].filter((one) => one !== page)))
}

/** The one way back from a page. Those above it close, too. */
export function closePage(panel: Panel, hide = ownWaysOut.get(panel)): void {
  // A page of the side menu has nothing below it: its button opens the menu.
  if (hasBurger(panel)) {
    sideMenu.showHideSideMenu()
    return
  }
  const open = openPages()
  const above = open.includes(panel) ? open.slice(open.indexOf(panel) + 1) : []
  for (const page of above.reverse()) {
    page.hide()
    takeStepBack(page)
  }
  if (hide) hide()
  else panel.hide({ type: 'slide', direction: 'right' })
  takeStepBack(panel)
  layBarsBack()
  lock.askForTabLogin()
}

/** Closes all pages over a tab that is left or chosen again: the way back starts anew. */
export function closePages(): void {
  for (const page of openPages().reverse()) page.hide()
  layBarsBack()
}

/** The full-screen panels over the current tab or beside the side menu, whoever opened them; the topmost comes last. */
export function openPages(): Panel[] {
  const level = ({ el }: Panel) => Number(el.style.zIndex)
  return allPanels()
    .filter(({ config, parent, shown }) => shown && !parent && config.fullscreen && !config.ground)
    .filter((panel) => panel !== state.sideMenu)
    .sort((a, b) => level(a) - level(b))
}

/**
 * Whether a page with a form is open. Another tab would close it, and what has been typed there would be lost. Searches, and
 * what is docked above a list to choose its content, are no forms.
 */
export function isFillingIn(): boolean {
  const fields = openPages().flatMap(({ el }) => [
    ...el.querySelectorAll('input:not([type=search]), select, textarea'),
  ])
  return fields.some((field) => !field.closest(on.dockedTop))
}

/** The dispatch has opened a tab as this page: closing it takes the user a step back on the chain of tabs. */
export function noteStep(panel: Panel, tab: Tab): void {
  steps.set(panel, tab)
}

/** Builds a page without showing it. `hide` is the screen's own way to close, with its clean-up. */
export function createPage({ tab, buttons = [], back, ...config }: PageConfig, hide?: () => void): Panel {
  const usualBack = () =>
    button.createBackConfig({ tab_json: tab, handler: () => childPanels.handleBackButtonTap(panel, hide) })
  const header: Item = {
    xtype: 'toolbar',
    dock: 'top',
    cls: 'header_bar',
    title: config.title,
    items: [back ?? usualBack(), ...buttons],
  }
  const panel: Panel = new Panel({
    fullscreen: true,
    bottomMargin: state.tabbar_margin_px,
    ...config,
    dockedItems: [header, ...(config.dockedItems ?? [])],
  })
  panel.on('hide', () => pauseVideos(panel.el))
  if (hide) ownWaysOut.set(panel, hide)
  if (tab) lock.guard(tab, panel)
  return panel
}

/** Stops the videos of a place that is left: nobody could do so out of sight. */
export function pauseVideos(place: ParentNode = document): void {
  for (const video of place.querySelectorAll('video')) video.pause()
}

/** Inline style of a page: its tab's colour or picture, else the colour of all pages. */
export function pageBackground(tab: Pick<Tab, 'bg'> | undefined, imageSize = '100% 100%'): string {
  const own = tab?.bg && tab.bg !== 'false' ? tab.bg : ''
  const isColour = own.startsWith('#')
  const colour = isColour ? own : (state.json_AppearanceInfo?.page_colour ?? '')
  const rules = colour ? [`background-color: ${colour} !important`] : []
  if (isColour) rules.push(declarations({ ...inkOn(own), '--link': accentOn(own) }))
  if (own && !isColour) {
    rules.push(`background-image: ${cssUrl(own)} !important`, `background-size: ${imageSize}`)
  }
  return rules.join('; ')
}

const backForm = { backButtonText: 'Back', backButtonHtml: '', backButtonCls: 'button' }
const burgerForm = {
  backButtonText: '',
  backButtonHtml: '<span class="fa">\uf0c9</span>',
  backButtonCls: 'button-burger',
}

/** The tabs' pages, under the names by which patches and old widgets present and close them. */
export const childPanels = {
  /** Decides whether the page that is built next gets a back button or the side menu's burger. */
  updateBackButtonAttributes(fromSideMenu = false): void {
    state.tapped_item_isInSideMenu = fromSideMenu
    const isFirstPage = nothingShownYet() && !state.backButtonHtml
    const isBurger = isFirstPage || fromSideMenu || isMenuOpen()
    Object.assign(state, isBurger ? burgerForm : backForm)
  },

  /** Presents the page of a tab. Pages of the side menu come on the next turn, when the dispatch has noted them. */
  showMorePanel(panel: Panel, _panelId?: string): void {
    // With the burger it belongs to the menu, also when nobody had to open that.
    const isMenuPage = nothingShownYet() || isMenuOpen() || hasBurger(panel)
    if (!isMenuPage) {
      childPanels.showTabmenuPanel(panel)
      return
    }
    setTimeout(() => {
      if (!state.hasIntroLogin && !lock.keepsClosed(panel)) {
        sideMenu.showSideMenuPanel(panel)
        return
      }
      // Whoever put up the lock screen shows the panel after the login. The menu must not lie open below it then.
      state.sideMenu?.hide()
      state.active_panel = state.prev_active_panel
      state.prev_active_panel = undefined
    })
  },

  /** Slides a page in over what is on show. */
  showTabmenuPanel(panel: Panel, animation: AnimationOption = { type: 'slide', duration: 500 }): void {
    if (panel.shown) panel.hide()
    panel.show(animation)
    // The bars that lie over the home tab's content must not lie over this page.
    if (mayLieUnderBars()) setTimeout(() => calls.resetTabbarAndHeaderBars?.(), comingTime)
  },

  /** What the left button of a page does. `hide` is the screen's own way to close. */
  handleBackButtonTap(panel: Panel, hide?: () => void): void {
    closePage(panel, hide)
  },
}

/** A page of the side menu has the menu's button, all other pages a way back. */
export function hasBurger(panel: Panel): boolean {
  return panel.el.querySelectorAll('.button-burger').length === 1
}

/** Destroys a page whose tab is opened again, unless it is the menu's own: the way back ends there, with nothing below it. */
export function putAway(panel: Panel): void {
  if (!(panel.shown && hasBurger(panel))) panel.destroy()
}

function nothingShownYet(): boolean {
  return !state.prev_active_panel && isSideNavigation()
}

function isMenuOpen(): boolean {
  return state.sideMenu?.isVisible() ?? false
}

/** Pages that no tab was opened for, such as details, are no step. */
function takeStepBack(panel: Panel): void {
  const tab = steps.get(panel)
  if (!tab) return
  steps.delete(panel)
  navigationStack.removeLastItem()
  const last = navigationStack.getLastItem()
  if (last) {
    state.prev_active_panel = panel
    state.active_panel = last.element
  }
  appState.popChildTab(tab)
  const { moreTabStack } = state
  // The bottom of the chain stays. Tabs that content has opened are not on it.
  if (moreTabStack.length > 1) {
    if (moreTabStack.at(-1) === tab.tab_id) moreTabStack.pop()
    simulatorCommunicator.sendMessage({ event: 'tabChange', tabId: moreTabStack.at(-1) })
  } else simulatorCommunicator.sendMessage({})
}

/** Home's see-through bars lie over its content again once no page is left above it. */
function layBarsBack(): void {
  if (mayLieUnderBars() && openPages().length === 0) calls.setupTabbarAndHeaderBars?.()
}
