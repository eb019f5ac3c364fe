import type { Component } from '../screen/component.ts'
import type { Item } from '../screen/create.ts'
import type { Panel } from '../screen/panel.ts'
import type { BrowserOpenOptions } from '../services/browser.ts'
import type { ShareOptions } from '../services/share.ts'
import type { Tab, TabChange } from './types.ts'

export interface IntroAuthOptions {
  lockedTab?: Tab | false
  /** The panel to show after the login. */
  lockedTabPanel?: Panel | undefined
  appLock?: boolean
  /** A colour or a picture, for apps without one for their logins. */
  background?: string | undefined
  showDisclaimer?: boolean
  disclaimerContent?: string | undefined
  /** Run when it has closed. */
  callbacks?: (() => void)[]
}

export interface IntroAuth {
  /** False when there is nothing to show. */
  init(): boolean
  /** Adds one that runs when it has closed. */
  addCallback(callback: () => void): void
  /** Leaves it, where it has a back button. */
  back(): boolean
}

/**
 * Functions of features for code that can't import them: from a storey above, or when the app may not have the
 * feature. Always asked with `?.`: `offers.updateShippingCost?.()`.
 */
export interface Offers {
  // Dates.
  /** Takes the locale and the clock of the about document. */
  checkLocaleSettings(): void

  // Shell.
  /** Shows or hides the tab bar, only on devices whose user agent matches the pattern when there is one. */
  tabBarVisible(visible: boolean, userAgent?: RegExp): void

  // Owner tools.
  /** Leaves an app opened in the preview player. */
  exitAppPreview(): void
  /** Starts the gestures that leave an app opened in the preview player. */
  watchForShake(threshold: number): void
  openOtherApp(
    appcode: string,
    login: { username: string; password: string; appcode: string; deviceid: string | null },
  ): void

  // Navigation.
  getHomeTab(): Tab | false
  getFirstTab(): Tab | false
  /** Keeps a tab change for the next start. */
  cacheTabChange(change: TabChange): void
  selectTab(tab: string | number): void
  changeToTabType(type: string): void
  showSideMenu(): void
  /** Notes what a tap beside the open side menu does: the back step of the panel with the burger. */
  setBackStep(step: (() => void) | false): void

  // Home, about and preferences.
  /** Lays the bars over the home tab's content again, when the app's look wants that. */
  setupTabbarAndHeaderBars(): void
  /** Takes the bars back beside the content, for any other screen. */
  resetTabbarAndHeaderBars(): void
  /** Takes back the title bar alone. */
  resetHeaderbarStyle(): void
  /** Opens the about tab. */
  onAbout(): void
  /** Sets the preferences up, once the frame stands. */
  startUserPreferences(): void
  /** Opens the preferences as a child panel. */
  onPreferences(): void
  createPreferencesWidgetTab(title: string, options?: { isMainTab?: boolean; tab?: Tab }): Panel
  /** Offers to call, write to or visit the business; false hides an entry. */
  launchContactPopup(phone?: string | false, email?: string | false, website?: string | false): void

  // Web pages and sharing.
  /** Use `browser.open`. */
  openWebPage(options: BrowserOpenOptions): true | undefined
  socialShare(options: ShareOptions): void
  shareViaSMS(options: ShareOptions): void

  // Media.
  /** Shows a small player for a sound file, over the phone's own media player. */
  AF_audio(options: { url: string }): void
  /** Plays a video or sound by its own address. */
  showPlayer(address: string): void
  /** Plays a video by its own address, by its id, or else opens its page. */
  showVideo(video: { directUrl: string | false; youtubeId: string | false; youtubeUrl: string | false }): void
  /** Puts videos in the place of their placeholders. */
  replaceYoutubeVideos(): void
  pauseCurrentWebPlayer(): void
  restorePreviousWebPlayerState(): void

  // Content.
  /** Rewrites the links of content that only the player can follow. */
  _blob_getHtmlForDisplay(html: string): string
  __content_bindYoutubeLinks(): void

  // Messages and training.
  editMessageCentreHistory(button: Component): void
  onStartFitnessTracker(): void
  onAddFoodDiaryItem(): void

  // People.
  /** The intro slides, and the login in front of a locked tab or app. */
  introAuth(options: IntroAuthOptions): IntroAuth
  /** Asks for the login of a tab whose data comes from an outside service. */
  login_panelWithAPI(tab: Tab, type: string, position?: number): void
  /** A new logout card for the bar. */
  logoutTabPanel(): Item
  /** A new logout row for the more list. */
  logoutTabMoreConfig(): Tab
  /** Logs the account tab out and builds its pages again. False when no account tab has been opened. */
  logoutAccountPage(): boolean
  /** Shows the logout entry, once. */
  addLogoutButton(): void
  /** Builds the account tab's pages again. */
  resetAccountPages(): void
  /** Starts Facebook's script in a browser. */
  startFacebook(): void
  loadUserAddresses(): void
  clearUserAddresses(): void

  // Notifications and links of the phone.
  initPushNotifications(): void
  fetchAndSetupLocalNotifications(): void
  handleDeepLinks(): void

  // Shop.
  basket_purchaseCompleted(): void

  // Ordering.
  setOpeningTimes(details: unknown, holiday: unknown): void
  cart_pay_complete(): void
  account_setLoyalty(balance: number): void
  /** Puts a kept cart line back; one that the menu no longer has is left out. */
  addToCart(itemId: string | number, silent: boolean, line: object): void
  /** Marks an item of the menu as ordered. */
  markAddedItem(itemId: string | number): void
  updateShippingCost(): void
}

export const offers: Partial<Offers> = {}
