import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { Position } from '../../maps/index.ts'
import { userPreferences } from '../../services/userPreferences.ts'
import { contentHooks } from '../../shell/contentActions.ts'

/** Shows the way to a place, from where the phone is, on the page of the map service. */
export function openDirections({ lat, lon }: Position): void {
  const { lat: ownLat, lon: ownLon } = state.currentPosForDirectory ?? {}
  // The service can find out by itself what the phone hasn't told the app yet.
  const start = userPreferences.hasPosition() ? `${ownLat},${ownLon}` : 'My+location'
  contentHooks.openChildBrowser(
    `https://${settings.mapServiceHost}/maps?saddr=${start}&daddr=${lat},${lon}#bmb=1`,
  )
}
