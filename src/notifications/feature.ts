import { onPhone } from '../bridge/phone.ts'
import type { Feature } from '../core/feature.ts'
import { URLSchemeHandler } from './deepLinks.ts'
import { localNotification } from './localNotification.ts'
import { publishNames } from './names.ts'
import { pushNotification } from './pushNotification.ts'

/** What reaches the app from outside: messages of the business, notifications of places, links of its own scheme. */
export const feature: Feature = {
  publish: publishNames,
  onUserChange: () => void localNotification.refresh(),
  calls: {
    // The phone's plugins are complete from then on.
    initPushNotifications: () => onPhone('deviceready', () => pushNotification.init()),
    startPlaceNotifications() {
      localNotification.start()
      void localNotification.refresh()
    },
    handleDeepLinks: () => URLSchemeHandler.init(),
  },
}
