import { html } from 'lit-html'
import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { patience } from '../core/request.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { wait } from '../core/wait.ts'
import { MapView, type PlaceMap, type Position } from '../maps/index.ts'
import { Panel, type Item, type PanelConfig } from '../screen/index.ts'
import { position } from '../services/position.ts'
import { dispatch } from '../shell/dispatch.ts'
import { pageBackground } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { maskElement } from '../ui/mask.ts'
import { openDirections } from './maps/directions.ts'
import { placeOf as positionOf } from './maps/directoryMap.ts'
import { plainText } from './plainText.ts'
import type { Id } from './types.ts'

interface Place {
  /** Undefined for a place without coordinates. */
  position: Position | undefined
  name: string
  address: string
}

/** Where a map starts that has no place to show. */
const defaultCentre = { lat: 52.957725, lon: -1.157017 }
const addressLength = 160

/** The tab with one place of the business on a map. */
export const directionTab = {
  describe(_name: string, title: string, _isOnList: boolean, tabId: string): PanelConfig {
    const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
    const place = placeOf(tab)
    const view: MapView = new MapView({
      flex: 1,
      centre: place.position ?? defaultCentre,
      zoom: 12,
      onReady: (map) => {
        markPlace(map, place)
        findUser(map, place, area)
      },
    })
    const area = new Panel({ layout: 'vbox', items: [view] })
    return {
      title,
      cls: 'page DirectionView',
      layout: 'fit',
      scroll: false,
      bodyStyle: pageBackground(tab),
      items: [area],
    }
  },
}

/** Leads from where the user is to the place of this tab. */
export function directionsButton(tab: Tab): Item {
  const open = () => {
    const to = placeOf(tab).position
    if (to) openDirections(to)
  }
  return button.createHeaderConfig({ text: 'Directions', cls: 'Direction', handler: open })
}

function placeOf({ tab_blob }: Partial<Tab> = {}): Place {
  const blob = typeof tab_blob === 'string' ? readJson(tab_blob) : tab_blob
  const locations: unknown[] = isRecord(blob) && Array.isArray(blob.locations) ? blob.locations : []
  const { lat, long, name, address } = isRecord(locations[0]) ? locations[0] : {}
  return {
    position: positionOf({ location_latitude: lat as Id, location_longitude: long as Id }),
    name: plainText(name),
    address: plainText(address),
  }
}

function markPlace(map: PlaceMap, { position, name, address }: Place): void {
  if (!position) return
  const popup = html`<strong>${name}</strong><br />${address.slice(0, addressLength)}...`
  map.addMarker({ position, popup })
  map.fit([position])
}

function findUser(map: PlaceMap, place: Place, area: Panel): void {
  const uncover = maskElement(area)
  // Some phones never say where they are.
  void wait(patience).then(uncover)
  const mark = () => {
    const { lat, lon } = state.currentPosForDirectory ?? {}
    if (!lat || !lon) {
      tell()
      return
    }
    uncover()
    if (area.destroyed) return
    const own = { lat, lon }
    map.addMarker({ position: own, icon: 'images/currentPos.png', popup: html`My position` })
    map.fit(place.position ? [place.position, own] : [own])
  }
  const tell = () => {
    uncover()
    // Whoever has left is not told.
    if (!area.isVisible()) return
    const zoomIn = () => map.setZoom(15)
    // Many phones need it to find out where they are.
    if (!navigator.onLine) alerts.alertConnectionError(null, zoomIn)
    else {
      alerts.alert(
        'Sorry',
        'Your location could not be determined, please make sure location services are enabled in your device settings.',
        zoomIn,
      )
    }
  }
  position.getLocation(mark, tell)
}
