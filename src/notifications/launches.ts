import { Analytics } from '../services/analytics.ts'
import { detailsOf, type NotificationPayload } from './actions.ts'
import { reportLaunch } from './announce.ts'
import { localNotification } from './localNotification.ts'
import { pushNotification } from './pushNotification.ts'

interface LaunchAction {
  action_type?: string | null
  /** The notification has started the app. */
  is_launch?: boolean
  payload?: NotificationPayload
}

/** Takes what has started the app, or come to it, from the native shell. */
export class LaunchAndNotificationHandler {
  handleAction({ action_type = null, is_launch = false, payload = {} }: LaunchAction = {}): void {
    if (action_type === 'standard') this.handleOpen()
    if (action_type === 'push_notification') pushNotification.received(is_launch, payload)
    if (action_type === 'geofence_notification') {
      const details = detailsOf(payload)
      if (is_launch && details) reportLaunch('Geofence', details)
      localNotification.show(payload)
    }
  }

  handleOpen(_options?: LaunchAction): void {
    Analytics.appLaunchEvent()
  }
}

export const launchAndNotificationHandler = new LaunchAndNotificationHandler()
