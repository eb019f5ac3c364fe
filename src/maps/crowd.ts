import { DivIcon, LatLngBounds, Marker, Point, type Layer, type Map as Leaflet } from 'leaflet'

/** Markers in the same square of the map stand as one, in CSS pixels. */
const squareSize = 64

interface Square {
  /** The middle of it, in pixels of the whole map. */
  middle: Point
  markers: Marker[]
}

/** Thousands of markers on one map. Only what is in sight is drawn, and a crowd as one mark with its number. */
export class Crowd {
  private readonly leaflet: Leaflet
  private readonly markers: readonly Marker[]
  private squares: readonly Square[] = []
  /** The marks of squares with several markers, made when they are first seen. */
  private marks = new Map<Square, Marker>()
  private drawn = new Set<Layer>()

  constructor(leaflet: Leaflet, markers: readonly Marker[]) {
    this.leaflet = leaflet
    this.markers = markers
    leaflet.on('zoomend', () => this.divide())
    leaflet.on('moveend', () => this.draw())
    this.divide()
    this.draw()
  }

  /** Each zoom has squares of its own. */
  private divide(): void {
    const squares = new Map<string, Square>()
    for (const marker of this.markers) {
      const corner = this.leaflet.project(marker.getLatLng()).divideBy(squareSize).floor()
      const key = `${corner.x}/${corner.y}`
      const middle = corner.add([0.5, 0.5]).multiplyBy(squareSize)
      const square = squares.get(key) ?? { middle, markers: [] }
      square.markers.push(marker)
      squares.set(key, square)
    }
    this.squares = [...squares.values()]
    this.marks = new Map()
  }

  /** What is in sight before and after stays as it is, with its popup. */
  private draw(): void {
    const wanted = new Set(
      this.squares.filter((square) => this.isNear(square)).flatMap((one) => this.layersOf(one)),
    )
    for (const layer of this.drawn) if (!wanted.has(layer)) layer.remove()
    for (const layer of wanted) if (!this.drawn.has(layer)) layer.addTo(this.leaflet)
    this.drawn = wanted
  }

  private isNear({ middle }: Square): boolean {
    const { min, max } = this.leaflet.getPixelBounds()
    const margin = new Point(squareSize, squareSize)
    if (!min || !max) return false
    const [start, end] = [min.subtract(margin), max.add(margin)]
    return middle.x > start.x && middle.x < end.x && middle.y > start.y && middle.y < end.y
  }

  private layersOf(square: Square): Layer[] {
    const isClosest = this.leaflet.getZoom() >= this.leaflet.getMaxZoom()
    if (square.markers.length === 1 || isClosest) return square.markers
    const mark = this.marks.get(square) ?? this.createMark(square)
    this.marks.set(square, mark)
    return [mark]
  }

  /** A tap on it goes so close that its places part. */
  private createMark({ markers }: Square): Marker {
    const bounds = new LatLngBounds(markers.map((marker) => marker.getLatLng()))
    const text = String(markers.length)
    const icon = new DivIcon({ className: 'map_crowd', html: text, iconSize: [40, 40] })
    return new Marker(bounds.getCenter(), { icon, title: `${text} places` }).on('click', () =>
      this.leaflet.fitBounds(bounds, { padding: [32, 32] }),
    )
  }
}
