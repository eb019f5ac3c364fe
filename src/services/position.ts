import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { Analytics } from './analytics.ts'
import { geolocation } from './geolocation.ts'
import { userApi } from './user.ts'

const RETRIES = 3
const RETRY_INTERVAL = 10_000
/** Retries so far, of all callers together. */
let retries = 0

const followers = new Set<() => void>()

export const position = {
  /** Asks the phone where it is; `state.currentPosForDirectory` holds the answer when a callback runs. */
  getLocation(onSuccess?: () => void, onError?: () => void): void {
    const { lat, lon } = state.defaultLoc
    if (!local.getItem('lat')) local.keep('lat', String(lat))
    if (!local.getItem('lon')) local.keep('lon', String(lon))
    state.currentPosForDirectory = {}
    geolocation.getCurrentPosition(
      ({ coords }) => {
        keep(coords.latitude, coords.longitude)
        for (const follower of followers) follower()
        Analytics.trackLocation(coords.latitude, coords.longitude)
        userApi.sendUserDeviceInfo('getLocationSuccess')
        onSuccess?.()
      },
      () => {
        keep(lat, lon)
        userApi.sendUserDeviceInfo('getLocationError')
        if (retries++ < RETRIES) setTimeout(() => position.getLocation(onSuccess, onError), RETRY_INTERVAL)
        else onError?.()
      },
    )
  },

  /** Told each time the phone says where it is, whoever has asked. */
  follow(follower: () => void): void {
    followers.add(follower)
  },
}

function keep(lat: number, lon: number): void {
  state.currentPosForDirectory = { lat, lon }
  local.keep('lat', String(lat))
  local.keep('lon', String(lon))
}
