import type { Tab, TabChange } from './types.ts'

/**
 * Functions of features for code that can't import them: from a storey above, or when the app may not have the
 * feature. Always asked with `?.`: `offers.updateShippingCost?.()`.
 */
export interface Offers {
  // Shell.
  /** Shows or hides the tab bar, only on devices whose user agent matches the pattern when there is one. */
  tabBarVisible(visible: boolean, userAgent?: RegExp): void

  // Owner tools.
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

  // People.
  /** Shows the logout entry, once. */
  addLogoutButton(): void
  /** Logs out with "yes", whatever the way in was. */
  logout_clear_list(answer: string): void
  /** Builds the account tab's pages again. */
  resetAccountPages(): void
  loadUserAddresses(): void
  clearUserAddresses(): void

  // Ordering.
  account_setLoyalty(balance: number): void
  updateShippingCost(): void
}

export const offers: Partial<Offers> = {}
