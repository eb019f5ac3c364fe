import { onPhone, phone } from '../bridge/phone.ts'
import { within } from './countdown.ts'
import { deviceStore } from './deviceStore.ts'
import { local } from './local.ts'
import { platformInfo } from './platformInfo.ts'
import { defaultHeaders } from './request.ts'
import { registry } from './registry.ts'
import { state } from './state.ts'

/** Where the id of this phone or browser is kept: the same for every app played in it. */
const storeKey = 'player_installation_id'

/** Stands for the id that a new phone has yet to tell. */
const unknownId = 'the-id-of-this-phone'

/** How long requests wait for it, in ms. A phone that stays silent gets an id like a browser. */
const longestWait = 10_000

export const device = {
  /** Takes the identity of the phone, once that is ready. */
  global_setDeviceUUID(): void {
    state.app_ready = true
    const uuid = phone()?.device?.uuid
    if (uuid) {
      const before = deviceStore.getItem(storeKey)
      state.device_uuid = uuid
      deviceStore.keep(storeKey, uuid)
      // The store comes from an older phone, or the shell is so late that the page took it for a browser.
      if (before && before !== uuid) registry.prefetch(state.json_Tab_buf?.tabs ?? [])
    }
    // The device token is only ever the push token. Older versions have stored the device's id there.
    const token = local.getItem('deviceToken')
    if (token === state.device_uuid) local.forget('deviceToken')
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

/** Does what needs the phone itself or its plugins, once it is ready. In a browser there is nothing to wait for. */
export function withPhone(use: () => void): void {
  if (state.app_ready || !phone()) use()
  else onPhone('deviceready', use)
}

/**
 * The name of this phone or browser in all that is sent. Shells tell it late, and what is asked for in the name of nobody
 * would be everybody's: until then the one from the last start serves, and requests of a new phone wait for it.
 */
export function deviceId(): string {
  const shell = phone()
  if (state.app_ready || !shell) return state.device_uuid
  return shell.device?.uuid || deviceStore.getItem(storeKey) || unknownId
}

/** Whether what is about to be sent has to wait for the id of a new phone. */
export function lacksDeviceId(content: unknown): boolean {
  return JSON.stringify(content).includes(unknownId)
}

/** The same content with the id, once the phone has told it. */
export async function withDeviceId<T>(content: T): Promise<T> {
  const told = new Promise<string>((resolve) => onPhone('deviceready', () => resolve(deviceId())))
  const id = await within(longestWait, told, installationId)
  return JSON.parse(JSON.stringify(content).replaceAll(unknownId, id)) as T
}

/** The web view of iOS answers even POST requests from its cache. */
function keepOffIosCache(): void {
  if (platformInfo.isNative(platformInfo.IOS)) defaultHeaders['cache-control'] = 'no-cache'
}

/** A browser has no id of its own: it gets a random one. */
function installationId(): string {
  const known = deviceStore.getItem(storeKey)
  if (known) return known
  // `randomUUID` is missing on pages without TLS.
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  const id = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  deviceStore.keep(storeKey, id)
  return id
}
