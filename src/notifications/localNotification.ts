import { onPhone, phone, type PlaceNotification } from '../bridge/phone.ts'
import { deviceId } from '../core/device.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { debounce } from '../core/tools/debounce.ts'
import { Analytics } from '../services/analytics.ts'
import { userSession } from '../services/session.ts'
import { detailsOf, type NotificationPayload } from './actions.ts'
import { announce, reportLaunch } from './announce.ts'

type Id = string | number

/** A notification that appears where a phone comes to a place, or leaves it. */
interface PlaceEntry extends NotificationPayload {
  id: Id
  title?: string
  message?: string
  trigger?: string
  /** Only the first circle counts. */
  locations?: { circle?: { lat: number; lng: number; circleRadius: number }[] }
}

interface PlaceList {
  notifications: PlaceEntry[]
}

const storageKey = 'locationNotifications'

/** Notifications of places. The phone watches the places by itself, also while the app is closed. */
export class LocalNotification {
  /** Waits for the phone, which tells what its notifications do. */
  start(): void {
    onPhone('deviceready', () => this.listen())
  }

  /** Downloads the app's list and hands it to the phone; without a connection, the list of an earlier start. */
  async refresh(): Promise<void> {
    const { changes } = person
    const reply = await request(`${settings.serviceURL}getLocalNotifications.php`, {
      form: {
        appcode: settings.appcode,
        device_token: state.device_token || false,
        device_uuid: deviceId() || false,
        user_id: userSession.getUserId() || false,
      },
    })
    if (changes !== person.changes) return
    if (reply.ended === 'answer') {
      const list = jsonOf(reply)
      if (!isPlaceList(list)) return
      this.handToPhone(list)
      local.keep(storageKey, JSON.stringify(list))
      return
    }
    const stored = storedList()
    if (stored) this.handToPhone(stored)
    console.warn('could not fetch local notifications update')
  }

  /** A list that comes before the phone's plugins waits for them. A browser has none. */
  private handToPhone(list: PlaceList): void {
    onPhone('deviceready', () => this.watchPlaces(list))
  }

  watchPlaces(list: PlaceList): void {
    if (platformInfo.isNative(platformInfo.ANDROID)) {
      phone()?.plugins.localNotifications?.startMonitoringNotifications?.(list)
    } else this.schedule(list.notifications.flatMap(scheduled))
  }

  /** Replaces all that the phone watches for. */
  schedule(notifications: PlaceNotification[]): void {
    if (!this.hasPlugin()) return
    const plugin = phone()?.plugins.localNotifications
    plugin?.cancelAll()
    plugin?.schedule(notifications)
  }

  hasPlugin(): boolean {
    return platformInfo.isNative() && Boolean(phone()?.plugins.localNotifications)
  }

  listen(): void {
    const plugin = phone()?.plugins.localNotifications
    if (!plugin || !this.hasPlugin()) return
    plugin.onClick = (notification) => this.clicked(notification)
    plugin.onTrigger = (notification) => this.received(notification)
    const details = plugin.launchDetails && detailsOf(this.getPayload(plugin.launchDetails.id))
    if (details) reportLaunch('Geofence', details)
  }

  clicked(notification: { id: Id }): void {
    this.received(notification)
  }

  /** The phone tells of the notification itself and of a tap on it, often at once: that is one message. */
  received({ id }: { id: Id }): void {
    if (!this.isRepeat(`_didReceiveNotification${id}`)) this.show(this.getPayload(id))
  }

  /** Shows a notification, unless it has nothing to say. */
  show(payload: NotificationPayload): void {
    const details = detailsOf(payload)
    if (!details) return
    announce(details)
    Analytics.notificationViewEvent('Geofence', details.notification_region_id)
  }

  /** The entry of the stored list; an empty record when it isn't there. */
  getPayload(id: Id): NotificationPayload {
    return storedList()?.notifications.find((entry) => String(entry.id) === String(id)) ?? {}
  }

  getMessageFromPayload(payload: NotificationPayload): string | undefined {
    return detailsOf(payload)?.notification_message
  }

  getAlertIdFromPayload(payload: NotificationPayload): Id | null | undefined {
    return detailsOf(payload)?.notification_region_id
  }

  /** Whether an event is a repeat that must be dropped. */
  isRepeat(key: string): boolean {
    return debounce.shouldPrevent(key, { debounceMs: 500 })
  }
}

export const localNotification = new LocalNotification()

function storedList(): PlaceList | undefined {
  const stored = storedJson(storageKey)
  return isPlaceList(stored) ? stored : undefined
}

function isPlaceList(value: unknown): value is PlaceList {
  return isRecord(value) && Array.isArray(value.notifications) && value.notifications.every(isRecord)
}

/** An entry without a place gives nothing. */
function scheduled({ id, title, message, trigger, locations }: PlaceEntry): PlaceNotification[] {
  const circle = Array.isArray(locations?.circle) ? locations.circle[0] : undefined
  if (!isRecord(circle)) return []
  return [
    {
      id,
      title: title || '',
      text: message,
      trigger: {
        type: 'location',
        center: [circle.lat, circle.lng],
        radius: circle.circleRadius,
        notifyOnEntry: trigger === 'arriving',
        notifyOnExit: trigger === 'leaving',
        single: false,
      },
      foreground: false,
    },
  ]
}
