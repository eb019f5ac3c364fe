import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { geolocation } from './geolocation.ts'
import { appPermissions } from './permissions.ts'

/** "true" or "false"; missing until the user has chosen. */
const LOCATION_KEY = 'userAcceptedgeoLocationPreferences'

/** What the device lets the app do, and what the user has chosen in the app. */
export class UserPreferences {
  mayNotify(): boolean {
    return Boolean(state.device_token)
  }

  /** The last position came from the device itself. */
  mayLocate(): boolean {
    const position = state.currentPosForDirectory
    return position !== null && !isDefaultPosition(position) && geolocation.getIsPositionFromGps()
  }

  /** True until the user has said no. */
  wantsLocation(): boolean {
    return local.getItem(LOCATION_KEY) !== 'false'
  }

  /** Push messages are chosen on the phone alone. */
  wantsNotifications(): boolean {
    return this.mayNotify()
  }

  isAllowed_push(): boolean {
    return this.mayNotify() && this.wantsNotifications()
  }

  isAllowed_location(): boolean {
    return this.mayLocate() && this.wantsLocation()
  }

  /** Without a choice, the user counts as not having chosen. */
  setLocation(isAllowed?: boolean): void {
    if (isAllowed === undefined) local.removeItem(LOCATION_KEY)
    else local.keep(LOCATION_KEY, isAllowed)
  }

  /** A position is known, wherever it came from. */
  hasPosition(): boolean {
    const position = state.currentPosForDirectory
    return Boolean(position?.lat && position.lon) && !isDefaultPosition(position)
  }

  /** Opens the phone's settings page of the app. In a browser the callback gets `success` false. */
  openPermissionSettings(callback?: (result: { success?: boolean }) => void): void {
    appPermissions.openSettings(callback)
  }
}

export const userPreferences = new UserPreferences()

/** The place that stands in while none is known. */
export function isDefaultPosition(position: typeof state.currentPosForDirectory): boolean {
  return position?.lat === state.defaultLoc.lat && position.lon === state.defaultLoc.lon
}
