import { onPhone, phone } from '../bridge/phone.ts'
import { deviceStore } from './deviceStore.ts'
import { local } from './local.ts'
import { platformInfo } from './platformInfo.ts'
import { defaultHeaders } from './request.ts'
import { state } from './state.ts'
import { wait } from './wait.ts'

/** The longest wait for the phone's id in ms. */
const longestWait = 3000

export const device = {
  /** Takes the identity of the phone, once that is ready. */
  global_setDeviceUUID(): void {
    state.app_ready = true
    state.device_uuid = phone()?.device?.uuid || state.device_uuid
    // The device token is only ever the push token. Older versions have stored the device's id there.
    const token = local.getItem('deviceToken')
    if (token === state.device_uuid) local.removeItem('deviceToken')
    else if (token) state.device_token = token
  },
}

/** Gives the player its device id. Call it before the first request. */
export function startDevice(): void {
  keepOffIosCache()
  if (platformInfo.isWebApp() && !phone()) state.device_uuid = installationId()
  onPhone('deviceready', () => {
    keepOffIosCache()
    device.global_setDeviceUUID()
  })
}

/**
 * Resolves once the phone has told its id. Until then all phones have the same one: what is asked for in its name would be
 * everybody's.
 */
export async function deviceKnown(): Promise<void> {
  if (!phone() || state.app_ready) return
  await Promise.race([new Promise((resolve) => onPhone('deviceready', resolve)), wait(longestWait)])
}

/** The web view of iOS answers even POST requests from its cache. */
function keepOffIosCache(): void {
  if (platformInfo.isNative(platformInfo.IOS)) defaultHeaders['cache-control'] = 'no-cache'
}

/** A browser has no id of its own: each gets a random one, the same for every app played in it. */
function installationId(): string {
  const key = 'player_installation_id'
  const known = deviceStore.getItem(key)
  if (known) return known
  // `randomUUID` is missing on pages without TLS.
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  const id = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  deviceStore.keep(key, id)
  return id
}
