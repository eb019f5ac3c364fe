import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { geolocation } from '../services/geolocation.ts'
import { appPermissions } from '../services/permissions.ts'

/** "true" or "false"; missing until the user has chosen. */
const LOCATION_KEY = 'userAcceptedgeoLocationPreferences'

/** What the device lets the app do, and what the user has chosen in the app. */
export class UserPreferences {
  hasDevicePermission_push(): boolean {
    return Boolean(state.device_token)
  }

  /** The last position came from the device itself. */
  hasDevicePermission_location(): boolean {
    const position = state.currentPosForDirectory
    return position !== null && !isDefault(position) && geolocation.getIsPositionFromGps()
  }

  /** True until the user has said no. */
  hasUserPreference_location(): boolean {
    return local.getItem(LOCATION_KEY) !== 'false'
  }

  /** Push messages are chosen on the phone alone. */
  hasUserPreference_push(): boolean {
    return this.hasDevicePermission_push()
  }

  isAllowed_push(): boolean {
    return this.hasDevicePermission_push() && this.hasUserPreference_push()
  }

  isAllowed_location(): boolean {
    return this.hasDevicePermission_location() && this.hasUserPreference_location()
  }

  /** Without a choice, the user counts as not having chosen. */
  setPreferences_location(isAllowed?: boolean): void {
    if (isAllowed === undefined) local.removeItem(LOCATION_KEY)
    else local.keep(LOCATION_KEY, isAllowed)
  }

  /** A position is known, wherever it came from. */
  hasPosition(): boolean {
    const position = state.currentPosForDirectory
    return Boolean(position?.lat && position.lon) && !isDefault(position)
  }

  /** Opens the phone's settings page of the app. In a browser the callback gets `success` false. */
  openPermissionSettings(callback?: (result: { success?: boolean }) => void): void {
    appPermissions.openSettings(callback)
  }
}

export const userPreferences = new UserPreferences()

/** The place that stands in while none is known. */
function isDefault(position: typeof state.currentPosForDirectory): boolean {
  return position?.lat === state.defaultLoc.lat && position.lon === state.defaultLoc.lon
}
