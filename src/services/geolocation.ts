import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { userPreferences } from './userPreferences.ts'

/** A position as the platform gives it; one that was worked out otherwise lacks most of it. */
interface Fix {
  coords: Partial<GeolocationCoordinates> & { latitude: number; longitude: number }
  timestamp: number
}

/** Why there is no position. */
class PositionError {
  code: number
  message: string

  constructor(code = 1, message = '') {
    this.code = code
    this.message = message
  }
}

/** The position of the device: as it says itself, or else as its network address tells. */
export const geolocation = {
  PositionError,
  isFromGps: true,

  getIsPositionFromGps(): boolean {
    return geolocation.isFromGps
  },

  setIsPositionFromGps(isFromGps: boolean): void {
    geolocation.isFromGps = isFromGps
  },

  getCurrentPosition(success?: (position: Fix) => void, error?: (error: PositionError) => void): void {
    // The user has switched it off in the app's preferences: nothing is asked then.
    if (!userPreferences.wantsLocation()) {
      success?.({ coords: { latitude: 0, longitude: 0 }, timestamp: Date.now() })
      return
    }
    const byAddress = () => void positionByAddress(success, error)
    const device = navigator.geolocation as Geolocation | undefined
    if (!device) return byAddress()
    device.getCurrentPosition(
      (position) => {
        geolocation.setIsPositionFromGps(true)
        success?.(position)
      },
      () => {
        geolocation.setIsPositionFromGps(false)
        byAddress()
      },
      { maximumAge: 5000, enableHighAccuracy: true },
    )
  },

  positionError(code?: number, message?: string): PositionError {
    return new geolocation.PositionError(code, message)
  },
}

async function positionByAddress(
  success?: (position: Fix) => void,
  error?: (error: PositionError) => void,
): Promise<void> {
  const reply = jsonOf(await request(`${settings.serviceURL}ipData/location.php`, { timeout: patience }))
  const found = (reply as { location?: { [name: string]: number | undefined } } | null | undefined)?.location
  // Of an address that it can't place, the service may say an empty text.
  const latitude = parseFloat(String(found?.latitude))
  if (Number.isNaN(latitude)) {
    error?.(geolocation.positionError(2, 'Location services unavailable on this device'))
    return
  }
  success?.({
    coords: {
      accuracy: found?.accuracy,
      altitude: null,
      altitudeAccuracy: null,
      heading: null,
      latitude,
      longitude: Number(found?.longitude),
      speed: null,
    },
    timestamp: Date.now(),
  })
}
