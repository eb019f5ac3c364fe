import { phone } from '../bridge/phone.ts'
import { appPreview } from '../core/appPreview.ts'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { userProfile } from './userProfile.ts'
import { userSession } from './session.ts'

const RETRY_INTERVAL = 500
let retry: ReturnType<typeof setTimeout> | undefined

export const userApi = {
  /** Tells the server which device this is, whose, and where. False while the device has no id yet. */
  sendUserDeviceInfo(trigger: string): false | undefined {
    // The phone may report its id late.
    state.device_uuid = phone()?.device?.uuid || state.device_uuid
    if (state.device_uuid !== 'dev') {
      void send(trigger)
      return undefined
    }
    retry ??= setTimeout(() => {
      retry = undefined
      userApi.sendUserDeviceInfo('setTimeout')
    }, RETRY_INTERVAL)
    return false
  },
}

async function send(trigger: string): Promise<void> {
  const platform = phone()?.device?.platform
  const isPreview = appPreview.is_app_preview
  const query = {
    a: 'update',
    appcode: settings.appcode,
    device_uuid: state.device_uuid,
    platform: platform ? Number(platform !== platformInfo.IOS) : -1,
    push_platform: 1,
    trigger,
    is_app_preview: isPreview,
    device_token: (!isPreview && (local.getItem('deviceToken') || state.device_token)) || undefined,
    user_id: userSession.getUserId() ?? undefined,
    lat: known('lat'),
    lon: known('lon'),
  }
  const { changes } = person
  const reply = jsonOf(await request(`${settings.serviceURL2}api/user/user.php`, { query }))
  const info = (reply as { info?: { hasPastOrders?: unknown; isBlocked?: unknown } } | null | undefined)?.info
  if (info?.hasPastOrders === true) userProfile.endFirstOffer()
  if (info?.isBlocked === true && changes === person.changes) calls.logout_clear_list?.('yes')
}

/** A stored coordinate, unless it only stands in for an unknown one. */
function known(axis: 'lat' | 'lon'): string | undefined {
  const stored = local.getItem(axis)
  return stored && Number(stored) !== state.defaultLoc[axis] ? stored : undefined
}
