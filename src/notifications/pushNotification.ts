import { phone, type PushEvent, type PushPlugin } from '../bridge/phone.ts'
import { appPreview } from '../core/appPreview.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { preferences } from '../preferences/index.ts'
import { Analytics } from '../services/analytics.ts'
import { userApi } from '../services/user.ts'
import { detailsOf } from './actions.ts'
import { announce, reportLaunch } from './announce.ts'

/** Messages that the business sends to the phones of its users. A browser gets none. */
export const pushNotification = {
  /** The phone's part, once it has been started. */
  api: null as PushPlugin | null,

  /** Asks the phone for a token, and for the user's permission if need be. Called anew when that has changed. */
  init(): void {
    const plugin = platformInfo.isNative() ? phone()?.plugins.push : undefined
    if (!plugin) return
    plugin.onRegistration = (event) => pushNotification.registered(event)
    plugin.onNotification = (event) => pushNotification.receivePush(event)
    plugin.onError = (reason) => console.log('push error', reason)
    plugin.init({
      android: { senderID: settings.pushSenderId, icon: 'small_icon' },
      ios: { alert: 'true', badge: 'true', sound: 'true' },
    })
    pushNotification.api = plugin
  },

  registered(event: { registrationId?: string } | undefined): void {
    if (event?.registrationId) pushNotification.gotToken(event.registrationId)
    else pushNotification.gotNoToken(event)
  },

  gotToken(token: string): void {
    void pushNotification.registerWithPushProvider(token)
  },

  gotNoToken(event: unknown): void {
    console.warn('The phone has no token for notifications', event)
  },

  /** Tells the builder's push service of the phone. It may give a token of its own. */
  async registerWithPushProvider(token: string): Promise<void> {
    const reply = await request(`${settings.serviceURL}pushNotification/registerDeviceWithPushProvider.php`, {
      form: {
        appcode: settings.appcode,
        platform: /android/i.test(navigator.userAgent) ? 'FCM' : 'APNS',
        is_app_preview: appPreview.is_app_preview,
        registration_id: token,
      },
    })
    const answer = jsonOf(reply)
    if (!isRecord(answer)) {
      console.warn('Failed Registering device token.')
      return
    }
    const provider = String(answer.providerName)
    // Some services write true as 1.
    if (answer.success !== true && answer.success !== 1) {
      console.warn(`Failed Registering device token with ${provider}.`)
      return
    }
    console.log(`Succeed Registering device token with ${provider}.`)
    pushNotification.setDeviceToken(answer.token ? String(answer.token) : token)
  },

  setDeviceToken(token: string): void {
    local.keep('deviceToken', token)
    state.device_token = token
    userApi.sendUserDeviceInfo('setDeviceToken')
    preferences.updateNotifications()
  },

  receivePush({ additionalData }: PushEvent): void {
    if (!additionalData?.extras) return
    pushNotification.received(Boolean(additionalData.coldstart), additionalData.extras)
  },

  /** `isLaunch` when a tap on the notification has started the app. */
  received(isLaunch: boolean, payload: unknown): void {
    const { aps } = isRecord(payload) ? payload : {}
    const details = detailsOf(isRecord(aps) ? aps.extras : payload)
    if (!details) return
    announce(details, { isMessage: true })
    if (isLaunch) reportLaunch('Push Notification', details)
    Analytics.notificationViewEvent('Push Notification', details.push_action_id)
  },

  getPushAlertFromPayload(payload: unknown): string | undefined {
    return detailsOf(payload)?.notification_message
  },

  getPushIdFromPayload(payload: unknown): string | number | null | undefined {
    return detailsOf(payload)?.push_action_id
  },
}
