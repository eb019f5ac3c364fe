import { whenFree } from '../core/blocked.ts'
import { calls } from '../core/calls.ts'
import { initTasks } from '../core/initTasks.ts'
import { Analytics } from '../services/analytics.ts'
import { lock } from '../shell/lock.ts'
import { isFillingIn } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { withCode } from '../ui/withCode.ts'
import { PushNotificationActionHandler, type NotificationDetails } from './actions.ts'

/**
 * Shows a notification as soon as the app stands; many come while it starts, because they have started it. "OK" runs its
 * actions, or else opens the message centre. `isMessage` when the message centre shows it, too.
 */
export function announce(details: NotificationDetails, { isMessage = false } = {}): void {
  const show = () => {
    const handler = new PushNotificationActionHandler()
    const hasActions = handler.validPayload(details)
    if (isMessage && !hasActions && calls.isMessageCentreVisible?.()) return
    const openMessages = () => withCode('messageCentre', () => calls.goMessageCentre?.())
    const act = () => (hasActions ? handler.execute(details) : openMessages())
    // The login of a locked app comes first, and then leads to the app's first screen.
    const follow = () => void (lock.afterwards(act) || act())
    const { notification_message: message } = details
    if (isFillingIn()) {
      const callback = (answer: string) => answer === 'ok' && follow()
      new alerts.MessageBox({ title: 'Notification', message, buttons: alerts.MessageBox.OKCANCEL, callback })
    } else alerts.alert('Notification', message, follow)
    alerts.alert_notification_removeMask()
  }
  initTasks.runAfter({ ref: 'localNotification_alert', fn: () => whenFree(show) })
}

/** Tells the builder that a notification has started the app. */
export function reportLaunch(
  type: string,
  { notification_message, push_action_id, notification_region_id }: NotificationDetails,
): void {
  const associated_id = push_action_id ?? notification_region_id
  Analytics.appLaunchEvent({ type, notification: notification_message ?? null, associated_id })
}
