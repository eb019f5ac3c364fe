import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { Analytics } from '../services/analytics.ts'
import { geolocation } from '../services/geolocation.ts'
import { userApi } from '../services/user.ts'

const RETRIES = 3
const RETRY_INTERVAL = 10_000
/** Of all callers together, over the whole run. */
let retries = 0

export const position = {
  /** Asks the phone where it is; `state.currentPosForDirectory` holds the answer when a callback runs. */
  getLocation(onSuccess?: () => void, onError?: () => void): void {
    const { lat, lon } = state.defaultLoc
    if (!local.getItem('lat')) local.setItem('lat', String(lat))
    if (!local.getItem('lon')) local.setItem('lon', String(lon))
    state.currentPosForDirectory = {}
    geolocation.getCurrentPosition(
      ({ coords }) => {
        keep(coords.latitude, coords.longitude)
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
}

function keep(lat: number, lon: number): void {
  state.currentPosForDirectory = { lat, lon }
  local.setItem('lat', String(lat))
  local.setItem('lon', String(lon))
}
