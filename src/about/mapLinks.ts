import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { userPreferences } from '../services/userPreferences.ts'
import { business } from './business.ts'

/** The business on the pages of the map service. */
export const mapLinks = {
  search(): string {
    return `http://${settings.mapServiceHost}/?q=${place()}`
  },

  /** From the user's position, if it is known. */
  directions(): string {
    const { lat, lon } = state.currentPosForDirectory ?? {}
    const start = userPreferences.hasPosition() ? `${lat},${lon}` : 'My+location'
    return `https://${settings.mapServiceHost}/?saddr=${start}&daddr=${place()}`
  },
}

/** The map service wants the commas as they are. An "&" or "#" would end the address. */
function place(): string {
  return encodeURI(business().address.join(',')).replaceAll("'", '').replace(/[&#]/g, encodeURIComponent)
}
