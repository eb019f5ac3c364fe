import { deviceId } from '../core/device.ts'
import { timesHundred } from '../core/prices.ts'
import { settings } from '../core/settings.ts'
import { requestQueue } from './queue.ts'
import { userSession } from './session.ts'

type Id = string | number | null | undefined

interface AnalyticsEvent {
  category?: string
  action?: string
  label?: string | number | undefined
  tab_id?: Id
  associated_id?: Id
  data?: Record<string, unknown> | undefined
}

/** Reports how the app is used. The request queue collects the events and sends them. */
export class AnalyticsQueue {
  /** The tab last opened; events of what is seen in it carry it. */
  tab_id: Id = null

  trackEvent(event: AnalyticsEvent): void {
    const { appcode, IS_PREVIEW_APP, serviceURL } = settings
    const device_uuid = deviceId()
    const data: Record<string, unknown> = { appcode, device_uuid, category: 'tab', action: 'open', ...event }
    const userId = userSession.getUserId()
    if (userId) data.user_id = userId
    if (IS_PREVIEW_APP) return
    requestQueue.whenOpen((ajaxQueue) =>
      ajaxQueue.push({
        url: `${serviceURL}analytics/event.php`,
        data,
        shared_properties: ['appcode', 'user_id', 'device_uuid'],
        group: 'analytics_event',
        delay: 10_000,
        retry_limit: 10,
      }),
    )
  }

  /** Reports the device, when something about it has changed since the last report. */
  trackAttributes(): void {
    requestQueue.whenOpen((ajaxQueue) => {
      if (settings.IS_PREVIEW_APP || !deviceId() || ajaxQueue.groupCount('attributes') > 0) return
      const item = new requestQueue.AttributesItem()
      if (item.hasChanged()) ajaxQueue.pushQueueItem(item)
    })
  }

  trackTabSwitch(title: string, tabId: Id): void {
    this.tab_id = tabId
    this.track({ category: 'Tab', action: 'Open', label: title, tab_id: tabId })
  }

  trackLocation(lat: number, lon: number): void {
    this.track({ category: 'Location', action: 'Update', data: { lat, lon } })
  }

  /** Reports a launch. It is the one report whose failure reaches its caller. */
  appLaunchEvent({ type = 'Standard', notification, associated_id }: LaunchInfo = {}): void {
    const event: AnalyticsEvent = { category: 'App', action: 'Launch', label: type }
    if (associated_id != null) event.associated_id = associated_id
    if (notification != null) event.data = { notification }
    try {
      this.trackEvent(event)
    } catch (cause) {
      console.warn('Failed to track app launch')
      throw new Error('Failed to track app launch', { cause })
    }
  }

  notificationViewEvent(category: string, associated_id: Id): void {
    this.track({ category, action: 'View', associated_id })
  }

  trackMenuItemView(label: string, id: Id, data?: Record<string, unknown>): void {
    this.trackView('Menu', 'Item View', label, id, data)
  }

  trackMenuCategoryView(label: string): void {
    this.trackView('Menu', 'Category View', label)
  }

  trackProductItemView(label: string, id: Id, data?: Record<string, unknown>): void {
    this.trackView('Product Shop', 'Item View', label, id, data)
  }

  trackDepartmentView(label: string, id: Id, parentId?: Id): void {
    this.trackView('Product Shop', 'Department View', label, id, parent(parentId))
  }

  trackGEOListingItemView(label: string, id: Id, directory_id: Id): void {
    this.trackView('GEO Listing', 'Item View', label, id, { directory_id })
  }

  trackDirectoryCategoryView(label: string, id: Id, parentId?: Id): void {
    this.trackView('GEO Listing', 'Category View', label, id, parent(parentId))
  }

  trackLoyaltyOfferView(label: string, id: Id): void {
    this.trackView('Loyalty Offer', 'Item View', label, id)
  }

  trackLoyaltyCardView(label: string, id: Id): void {
    this.trackView('Loyalty Card', 'Item View', label, id)
  }

  trackLoyaltyCouponView(label: string, id: Id): void {
    this.trackView('Loyalty Coupon', 'Item View', label, id)
  }

  takeawayLoyaltyEarned(amount: number): void {
    this.track({ category: 'Takeaway', action: 'Loyalty Earned', label: this.formatLoyaltyValue(amount) })
  }

  takeawayLoyaltySpent(amount: number): void {
    this.track({ category: 'Takeaway', action: 'Loyalty Spent', label: this.formatLoyaltyValue(amount) })
  }

  /** Cuts an amount to two decimals, without rounding. */
  formatLoyaltyValue(amount: number): number {
    return Math.trunc(timesHundred(amount)) / 100
  }

  private trackView(
    category: string,
    action: string,
    label: string,
    associated_id?: Id,
    data?: Record<string, unknown>,
  ): void {
    this.track({ category, action, label, tab_id: this.tab_id, associated_id, data })
  }

  /** Reports an event. A failure must not disturb what is being reported. */
  private track(event: AnalyticsEvent): void {
    try {
      this.trackEvent(event)
    } catch (error) {
      console.warn('Failed to track event', error)
    }
  }
}

interface LaunchInfo {
  type?: string
  notification?: string | null
  associated_id?: Id
}

export const Analytics = new AnalyticsQueue()

function parent(parent_id: Id): Record<string, unknown> | undefined {
  return parent_id && parent_id !== '0' ? { parent_id } : undefined
}
