import { html, render, type TemplateResult } from 'lit-html'
import { state } from '../../core/state.ts'
import { MapView, type MapMarker, type Position } from '../../maps/index.ts'
import type { Panel } from '../../screen/index.ts'
import { isDefaultPosition } from '../../services/userPreferences.ts'
import { alerts } from '../../ui/alerts.ts'
import { button } from '../../ui/button.ts'
import { mask } from '../../ui/mask.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { stateButton } from '../../ui/stateView.ts'
import { openDirectoryPage, openListing } from '../listingPage.ts'
import { plainText } from '../plainText.ts'
import { directorySkin } from '../skin.ts'
import type { DirectoryListing, Id } from '../types.ts'
import { openDirections } from './directions.ts'
import { cutHtml } from './htmlCut.ts'

interface MapOptions {
  mapId?: string
  height?: number | string
  /** Where the user is. */
  myPositionLatLng?: { lat?: number; lon?: number } | null | undefined
  markers?: readonly DirectoryListing[]
  /** The list that the listings come from. With it, each marker leads to the page of its listing. */
  parentId?: Id | undefined
  /** Told the centre once the map stands. */
  afterInit?: (centre: Position) => void
}

/** Where a map starts that has nothing to show. */
const defaultCentre = { lat: 52.957725, lon: -1.157017 }
const usualZoom = 12
/** Characters of a description that a marker shows. */
const excerptLength = 160
/** A phone moves no more markers than this without a pause. */
const mostSingleMarkers = 200
/** How long a map waits below the page that has opened above it, in ms. */
const coverTime = 1000

/** The list that the listings on the open map come from. */
let shownParentId: Id = ''

/** The maps of the directory. One is open at a time. */
export const directoryMap = {
  /** The listing that was opened last. */
  current: undefined as DirectoryListing | undefined,
  /** What the open map shows. */
  shown: [] as readonly DirectoryListing[],
  markerPicture: 'images/marker.png',

  /** A map with the user and listings on it. */
  createMap({
    mapId = 'map-list',
    height = state.app_content_height,
    myPositionLatLng: own = state.currentPosForDirectory,
    markers = [],
    parentId,
    afterInit,
  }: MapOptions): MapView {
    return new MapView({
      id: mapId,
      height,
      centre: defaultCentre,
      zoom: usualZoom,
      onReady(map) {
        const found = markers.flatMap((listing, index) =>
          markerOf(listing, parentId === undefined ? undefined : index),
        )
        const user = userMarker(own)
        const places = [...user, ...found].map(({ position }) => position)
        map.fit(places)
        const isCrowd = found.length > mostSingleMarkers
        if (isCrowd) map.addCrowd(found)
        const single = [...user, ...(isCrowd ? [] : found)].map((marker) => map.addMarker(marker))
        // A popup moves the map until it is all in sight, so nothing else may move that afterwards.
        single.at(-1)?.openPopup()
        afterInit?.(places[0] ?? defaultCentre)
      },
    })
  },

  /** The map of the listings that a list has on show. */
  openAll(title: string, listings: readonly DirectoryListing[], parentId?: Id): Panel {
    directoryMap.shown = listings
    shownParentId = parentId ?? ''
    let centre: Position | undefined
    const view = directoryMap.createMap({
      markers: listings,
      parentId,
      afterInit: (found) => (centre = found),
    })
    const goToCentre = () => {
      if (centre) view.map?.setCentre(centre, usualZoom)
    }
    return openMap(title, view, button.createHeaderConfig({ text: 'Centre', handler: goToCentre }))
  },

  /** The map of the listing that was opened last, with the way to it. */
  openCurrent(): Panel | undefined {
    const listing = directoryMap.current
    const place = listing && placeOf(listing)
    if (!place) {
      alerts.alert('Sorry', 'No location specified for this listing')
      return undefined
    }
    const view = directoryMap.createMap({ mapId: 'map-detail', markers: [listing] })
    const directions = button.createHeaderConfig({ text: 'Directions', handler: () => openDirections(place) })
    return openMap(plainText(listing.location_name), view, directions)
  },

  /** Opens a listing of the open map by its position among all that were given; -1 is the one that was opened last. */
  openListing(index: number): Panel | undefined {
    const listing = index === -1 ? directoryMap.current : directoryMap.shown[index]
    if (!listing) return undefined
    const parentId = shownParentId
    const page = openListing(mapSkin(), { listing: { ...listing, perent_id: parentId }, parentId })
    const map = state.global_directory_map
    // Who has gone back by then is looking at the map.
    if (map) setTimeout(() => page.shown && map.hide(), coverTime)
    return page
  },

  cutHtml,

  /** For pages of the owner with a contact form. It sends nothing. */
  showSent(): void {
    mask.show({ msg: 'Sending...' })
    const area = document.getElementById('UserMessageArea')
    if (area) render(html`<strong>Message Sent!</strong><br />Contact added to Favourites!`, area)
    mask.hide()
  },
}

function mapSkin() {
  return {
    ...directorySkin(undefined),
    mayBeFixed: false,
    reportsViews: false,
    errorUid: 124,
    unreadable: 'Parsing Error',
  }
}

function openMap(
  title: string,
  view: MapView,
  ownButton: ReturnType<typeof button.createHeaderConfig>,
): Panel {
  if (state.global_directory_map) state.global_directory_map.destroy()
  const page = openDirectoryPage({
    title,
    layout: 'fit',
    scroll: false,
    buttons: [{ xtype: 'spacer' }, ownButton],
    items: [view],
  })
  state.global_directory_map = page
  return page
}

/** The mark for where the user is, if that is known. */
function userMarker(own: MapOptions['myPositionLatLng']): MapMarker[] {
  if (!own?.lat || !own.lon) {
    alerts.alert('Sorry', 'Your location is undefined')
    return []
  }
  // What stands in while nobody knows lies in the sea.
  if (isDefaultPosition(own)) return []
  const position = { lat: own.lat, lon: own.lon }
  return [{ position, icon: 'images/currentPos.png', popup: html`My position` }]
}

function markerOf(listing: DirectoryListing, index: number | undefined): MapMarker[] {
  const position = placeOf(listing)
  const popup = () => popupOf(listing, index)
  return position ? [{ position, icon: directoryMap.markerPicture, popup }] : []
}

function popupOf({ location_name, location_description }: DirectoryListing, index?: number): TemplateResult {
  const excerpt = directoryMap.cutHtml(location_description ?? '', excerptLength, '...')
  return html`<strong>${plainText(location_name)}</strong>
    <div>${ownerHtml(excerpt)}</div>
    ${index === undefined ? '' : stateButton('Show info', () => void directoryMap.openListing(index))}`
}

/** Undefined for a listing without a position. */
export function placeOf({
  location_latitude: lat,
  location_longitude: lon,
}: DirectoryListing): Position | undefined {
  const isKnown = [lat, lon].every((degrees) => degrees !== '' && Number.isFinite(Number(degrees ?? NaN)))
  // Two noughts are no place, but what a builder has for none.
  return isKnown && (Number(lat) || Number(lon)) ? { lat: Number(lat), lon: Number(lon) } : undefined
}
