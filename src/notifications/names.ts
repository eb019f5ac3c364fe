import { publishModule } from '../core/publish.ts'
import { moveMembers, moveMethods } from '../core/publishedMethods.ts'
import { PushNotificationActionHandler, pushNotificationActionHandler } from './actions.ts'
import { URLSchemeHandler } from './deepLinks.ts'
import { launchAndNotificationHandler, LaunchAndNotificationHandler } from './launches.ts'
import { LocalNotification, localNotification } from './localNotification.ts'
import { pushNotification } from './pushNotification.ts'

/** What patches and the native shell find of notifications under `vl`. */
export function publishNames(): void {
  publishModule('', { LaunchAndNotificationHandler: launchAndNotificationHandler })
  publishModule('native', {
    pushNotification,
    PushNotificationActionHandler,
    pushNotificationActionHandler,
    LaunchAndNotificationHandler,
    LocalNotification,
    localNotification,
    URLSchemeHandler,
  })
  moveMembers(pushNotification, pushNotification, {
    _register_success: 'gotToken',
    _register_fail: 'gotNoToken',
    didRecieveNotification: 'received',
  })
  moveMethods(LocalNotification, {
    fetchAndSetupLocalNotifications: 'refresh',
    _scheduleNotificationsFromApiData: 'watchPlaces',
    _scheduleNotifications: 'schedule',
    _hasLocalNotificationsPlugin: 'hasPlugin',
    _bindNativeEvents: 'listen',
    _didClickNotification: 'clicked',
    _didReceiveNotification: 'received',
    _debounce: 'isRepeat',
  })
}
