import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { Position } from '../../maps/index.ts'
import { contentHooks } from '../../shell/contentActions.ts'

/** Shows the way to a place, from where the phone is, on the page of the map service. */
export function openDirections({ lat, lon }: Position): void {
  const { lat: ownLat, lon: ownLon } = state.currentPosForDirectory ?? {}
  const start = ownLat === undefined || ownLon === undefined ? '0,0' : `${ownLat},${ownLon}`
  contentHooks.openChildBrowser(
    `https://${settings.mapServiceHost}/maps?saddr=${start}&daddr=${lat},${lon}#bmb=1`,
  )
}
