import type { AccountCalls } from './areas/account.ts'
import type { ContentCalls } from './areas/content.ts'
import type { EventsCalls } from './areas/events.ts'
import type { LoyaltyCalls } from './areas/loyalty.ts'
import type { MediaCalls } from './areas/media.ts'
import type { MessagesCalls } from './areas/messages.ts'
import type { NotificationsCalls } from './areas/notifications.ts'
import type { OrderingCalls } from './areas/ordering.ts'
import type { AddressesCalls } from './areas/addresses.ts'
import type { PaymentCalls } from './areas/payment.ts'
import type { ShopCalls } from './areas/shop.ts'
import type { TrainingCalls } from './areas/training.ts'
import type { WebPageCalls } from './areas/webPages.ts'
import type { Tab, TabChange } from './types.ts'

/**
 * Functions of features for code that can't import them: from a storey above, or when the app may not have the
 * feature. Always asked with `?.`: `calls.updateShippingCost?.()`.
 */
export interface Calls
  extends
    AccountCalls,
    ContentCalls,
    EventsCalls,
    LoyaltyCalls,
    MediaCalls,
    MessagesCalls,
    NotificationsCalls,
    OrderingCalls,
    AddressesCalls,
    PaymentCalls,
    ShopCalls,
    TrainingCalls,
    WebPageCalls {
  /** Takes the locale and the clock of the about document. */
  checkLocaleSettings(): void
  /** Shows or hides the tab bar. */
  tabBarVisible(visible: boolean): void
  getHomeTab(): Tab | false
  getFirstTab(): Tab | false
  /** Keeps a tab change for the next start. */
  cacheTabChange(change: TabChange): void
  selectTab(tab: string | number): void
  changeToTabType(type: string): void
  showSideMenu(): void
  /** Logs the user out, everywhere in the app, when the answer is "yes". */
  logout_clear_list(answer: string): void
  /** Downloads the tab list again; `callback` runs last, however that ended. */
  getJsonTabInfo(forceLocalJSON: boolean, callback: () => void): void
  /** Notes what a tap beside the open side menu does: the back step of the panel with the burger. */
  setBackStep(step: (() => void) | false): void
}

export const calls: Partial<Calls> = {}
