import { appState } from '../core/appState.ts'
import { appStatusReactor } from '../core/appStatus.ts'
import { withPhone } from '../core/device.ts'
import { initTasks } from '../core/initTasks.ts'
import { drawn } from '../core/drawn.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { registry } from '../core/registry.ts'
import { settings } from '../core/settings.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { isSideNavigation, measureWindow, state } from '../core/state.ts'
import { tabStore } from '../core/tabStore.ts'
import { wait } from '../core/wait.ts'
import { widgetMode } from '../core/widgetMode.ts'
import { Analytics } from '../services/analytics.ts'
import { adverts } from '../services/adverts.ts'
import { appPermissions } from '../services/permissions.ts'
import { requestQueue } from '../services/queue.ts'
import { userSession } from '../services/session.ts'
import { userApi } from '../services/user.ts'
import { styles } from '../shell/appearance/styles.ts'
import { dispatch, reportTab } from '../shell/dispatch.ts'
import { mainPanel } from '../shell/mainPanel.ts'
import { navigate } from '../shell/navigate.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { mask } from '../ui/mask.ts'
import { pendingActions } from './pendingActions.ts'
import { moreLabel } from './tabList.ts'
import { position } from '../services/position.ts'

/** Until code that could not be had is asked for again: the first time, and at most. In ms. */
const [firstPause, longestPause] = [5000, 300_000]

/** Builds the app, once, when all data of its first screens is there. The steps run in this order. */
const steps: readonly (() => void)[] = [
  startQueue,
  nameThePage,
  measureAgain,
  openFirstAdvert,
  buildFrame,
  uncover,
  // Features put back what an earlier run has left.
  () => registry.restore(),
  () => position.getLocation(),
  () => void userSession.refreshAccessToken(),
  showHomeCard,
  reportLaunch,
  showFirstScreen,
  // In side navigation the first screen is a page, and would lie over what these open.
  () => withPhone(() => pendingActions.processAppPendingActions()),
  () =>
    appStatusReactor.on('state_updated_active', () => void userApi.sendUserDeviceInfo('app_state_active')),
  () => (navigate.selected_tab_type = state.mainApp?.activeItem?.tabType ?? navigate.selected_tab_type),
  showAskedTab,
  startSimulatorLink,
  finishPaypalPayment,
  endFirstOrderOffer,
  () => registry.whenThere('startFacebook'),
  // The new time comes after all steps that ask when the app was used last.
  () => appState.updateLastInteractionTime(),
  () => appPermissions.init(),
  () => registry.whenThere('startUserPreferences'),
  () => {
    if (isSideNavigation() && !state.home_tab_initialised) calls.resetHeaderbarStyle?.()
  },
  () => initTasks.appInitCompleted(),
  // What every app can reach is on its way while the first screen is drawn, and the code of other tabs comes after that.
  () => void registry.loadCommon(),
  // The app counts as ready one turn later, when the tasks have run.
  () =>
    void drawn()
      .then(fetchTheRest)
      .then(() => setTimeout(() => (state.app.isReady = true))),
]

export const init = {
  init(): void {
    state.app_firstLoad = false
    for (const step of steps) step()
  },
}

let rest: Promise<void> | undefined

/** Resolves when the code of all tabs is there. On a phone's first start the first screens came without the rest. */
function fetchTheRest(): Promise<void> {
  return (rest ??= fetchCode(state.json_Tab_buf?.tabs.map((tab) => tab.name) ?? []))
}

async function fetchCode(types: readonly string[]): Promise<void> {
  for (let pause = firstPause; !(await registry.loadFor(types)); pause = Math.min(pause * 2, longestPause)) {
    await wait(pause)
  }
}

function startQueue(): void {
  requestQueue.start()
  withPhone(() => Analytics.trackAttributes())
}

/** The phone shows the title for sound in the background. */
function nameThePage(): void {
  document.title = state.json_AboutInfo?.business_name || '-'
}

/** Android reports the window's height late; iOS lays the page below its status bar. */
function measureAgain(): void {
  if (platformInfo.getDeviceOS() === platformInfo.ANDROID) {
    measureWindow()
    styles.addAppearanceStyle()
  }
  state.app_height -= platformInfo.requiresSpaceForStatusBar()
}

function openFirstAdvert(): void {
  const place = state.json_TabInfo?.tabs[0]?.tab_ads
  if (!settings.app_hasAds || !place) return
  state.adsPosition = place
  adverts.open({ position: place as 'top' })
}

function buildFrame(): void {
  // In these navigations every tab is opened like a list entry, and the about page would destroy the one below it.
  const about = state.json_AboutInfo
  if (about && state.app.appearance?.navigation_type !== 'tabbar') about.no_about_btn = 'true'
  // The owner's texts may have come after the tab list.
  const more = state.global_more_tab
  if (more?.tab_id === 'more') more.label = moreLabel()
  state.mainApp = mainPanel.createMainPanel()
  widgetMode.hideNavIfExternal()
}

function uncover(): void {
  mask.hide()
  document.querySelector('#starting:not(.final)')?.remove()
}

/** Switches to a home tab that is not the first, without forgetting the tab that the user left. */
function showHomeCard(): void {
  if (state.indexHomeTab > 0) appState.quietly(() => state.mainApp?.setActiveItem(state.indexHomeTab))
}

function reportLaunch(): void {
  if (platformInfo.isNative() || !appState.hasRestoreStateExpired()) return
  console.log('launch_state_expired')
  Analytics.appLaunchEvent()
}

function showFirstScreen(): void {
  if (isSideNavigation()) {
    sideMenu.hideSideMenu()
    const first = state.json_TabInfo?.tabs[0]?.pages?.[0]
    if (first) dispatch.showWidget(first)
    return
  }
  const tab = mainPanel.tabOf(state.mainApp?.items[state.indexHomeTab])
  if (tab) reportTab(tab)
}

/** Opens the tab that the host page has asked for before the app stood. */
function showAskedTab(): void {
  const { previewStateTabId, previewStateTabType } = state
  if (!previewStateTabId && !previewStateTabType) return
  if (isSideNavigation()) {
    state.tapped_item_isInSideMenu = true
    sideMenu.showSideMenu({ type: 'slide', direction: 'right', duration: 0 })
  }
  navigate.changeToTab(previewStateTabId || false, previewStateTabType || false)
}

function startSimulatorLink(): void {
  simulatorCommunicator.init()
  simulatorCommunicator.sendMessage({ event: 'previewReady' })
}

/** Completes a payment for which the page was left, and loaded anew. */
function finishPaypalPayment(): void {
  const isOpen = local.getItem('webappPaypalCallback_actionId') || local.getItem('paypal_openPayments')
  // Another window may have completed that of this tab.
  if (!isOpen && !tabStore.getItem('paypal_ownPayment')) return
  // Only what a payment can be for: the other tabs may take their time.
  const types = ['menu', 'cart', 'shopBasket', 'event']
  void fetchCode(types.filter((type) => registry.lacks(type))).then(() => calls.resumePayments?.())
}

/** Ends the offer for a first order for users who have ordered before. */
function endFirstOrderOffer(): void {
  if (local.getItem('prev_orders')) local.keep('first_offer_redeemed', 'true')
}
