import { onPhone } from '../bridge/phone.ts'
import type { Feature } from '../core/feature.ts'
import { publishModule } from '../core/publish.ts'
import { PushNotificationActionHandler, pushNotificationActionHandler } from './actions.ts'
import { URLSchemeHandler } from './deepLinks.ts'
import { launchAndNotificationHandler, LaunchAndNotificationHandler } from './launches.ts'
import { LocalNotification, localNotification } from './localNotification.ts'
import { pushNotification } from './pushNotification.ts'

/** What reaches the app from outside: messages of the business, notifications of places, links of its own scheme. */
export const feature: Feature = {
  publish() {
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
  },
  onUserChange: () => void localNotification.fetchAndSetupLocalNotifications(),
  calls: {
    // The phone's plugins are complete from then on.
    initPushNotifications: () => onPhone('deviceready', () => pushNotification.init()),
    fetchAndSetupLocalNotifications() {
      localNotification.start()
      void localNotification.fetchAndSetupLocalNotifications()
    },
    handleDeepLinks: () => URLSchemeHandler.init(),
  },
}
