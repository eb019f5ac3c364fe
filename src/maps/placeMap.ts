import { Circle, Control, Icon, Map as Leaflet, Marker, TileLayer, type LatLngTuple } from 'leaflet'
import { render, type TemplateResult } from 'lit-html'
import { settings } from '../core/settings.ts'
import { Crowd } from './crowd.ts'
import './placeMap.css'

/** Decimal degrees; services send them as texts, too. */
export interface Position {
  lat: number | string
  lon: number | string
}

export interface MapMarker {
  position: Position
  /** The address of its picture, whose foot stands on the position. */
  icon?: string | undefined
  /** Opens at a tap on the marker. One popup is open at a time. */
  popup?: TemplateResult | (() => TemplateResult) | undefined
}

/** The closest look that fitting a view gives, so that a single place shows with its surroundings. */
const closestFit = 16

/** A map on the page, in the words of the player. */
export class PlaceMap {
  private readonly leaflet: Leaflet
  private readonly sizes: ResizeObserver

  constructor(place: HTMLElement, centre: Position, zoom: number) {
    this.leaflet = new Leaflet(place, { attributionControl: false, zoomControl: false })
    this.leaflet.setView(degrees(centre), zoom)
    // Popups open upwards, and thumbs come from below.
    new Control.Zoom({ position: 'bottomright' }).addTo(this.leaflet)
    new Control.Attribution({ position: 'bottomleft', prefix: false }).addTo(this.leaflet)
    new TileLayer(settings.mapTileURL, { maxZoom: 19, attribution: settings.mapAttribution }).addTo(
      this.leaflet,
    )
    // Its panel may still be opening, and the phone may be turned.
    this.sizes = new ResizeObserver(() => this.leaflet.invalidateSize({ animate: false, pan: true }))
    this.sizes.observe(place)
  }

  getCentre(): { lat: number; lon: number } {
    const { lat, lng } = this.leaflet.getCenter()
    return { lat, lon: lng }
  }

  setCentre(centre: Position, zoom = this.leaflet.getZoom()): void {
    this.leaflet.setView(degrees(centre), zoom)
  }

  setZoom(zoom: number): void {
    this.leaflet.setZoom(zoom)
  }

  /** Shows all these places at once. */
  fit(places: readonly Position[]): void {
    if (places.length === 0) return
    this.leaflet.fitBounds(places.map(degrees), { maxZoom: closestFit, padding: [32, 32], animate: false })
  }

  addMarker(marker: MapMarker): { openPopup(): void } {
    const added = createMarker(marker).addTo(this.leaflet)
    return { openPopup: () => void added.openPopup() }
  }

  /** For more markers than a phone can draw at once: where they are crowded, one mark with their number leads closer. */
  addCrowd(markers: readonly MapMarker[]): void {
    new Crowd(this.leaflet, markers.map(createMarker))
  }

  /** Highlights what lies within so many metres. */
  addCircle(centre: Position, radius: number): { moveTo(centre: Position): void } {
    const circle = new Circle(degrees(centre), { radius, className: 'map_circle' }).addTo(this.leaflet)
    return { moveTo: (to) => void circle.setLatLng(degrees(to)) }
  }

  /** In metres, on the globe. */
  distance(from: Position, to: Position): number {
    return this.leaflet.distance(degrees(from), degrees(to))
  }

  /** The map has come to rest, whoever moved it. */
  onMoveEnd(callback: () => void): void {
    this.leaflet.on('moveend', callback)
  }

  remove(): void {
    this.sizes.disconnect()
    this.leaflet.remove()
  }
}

/** What a popup needs beside its content, in px: its padding, and some room at the window's sides. */
const popupFrame = 64

function createMarker({ position, icon = 'images/marker.png', popup }: MapMarker): Marker {
  const picture = new Icon({
    iconUrl: icon,
    iconSize: [32, 32],
    iconAnchor: [16, 32],
    popupAnchor: [0, -30],
  })
  const marker = new Marker(degrees(position), { icon: picture })
  // Drawn when it opens: there may be thousands.
  if (!popup) return marker
  return marker.bindPopup(() => draw(typeof popup === 'function' ? popup() : popup), {
    maxWidth: Math.min(300, window.innerWidth - popupFrame),
  })
}

function draw(popup: TemplateResult): HTMLElement {
  const content = document.createElement('div')
  render(popup, content)
  return content
}

function degrees({ lat, lon }: Position): LatLngTuple {
  return [Number(lat), Number(lon)]
}
