import { Component, type ComponentConfig } from '../screen/index.ts'
import { errors } from '../core/errors.ts'
import { fetchPart } from '../ui/fetchScreen.ts'
import { stateView } from '../ui/stateView.ts'
import './maps.css'
import type { PlaceMap, Position } from './placeMap.ts'

interface MapViewConfig extends ComponentConfig {
  /** What it shows first. */
  centre: Position
  zoom: number
  /** Called once the map stands: puts on it what it is for. */
  onReady?: ((map: PlaceMap) => void) | undefined
}

/**
 * A map in any panel. The map library is fetched when the first one comes on the page.
 *
 *     panel.add(new MapView({ height: 300, centre: shop, zoom: 15, onReady: (map) => map.addMarker({ position: shop }) }))
 */
export class MapView extends Component {
  declare readonly config: MapViewConfig
  /** Undefined until the map stands. */
  map: PlaceMap | undefined

  constructor(config: MapViewConfig) {
    super({ ...config, cls: `map_view ${config.cls ?? ''}` })
    this.on('render', () => void this.start())
    this.on('destroy', () => this.map?.remove())
  }

  private async start(): Promise<void> {
    const load = () => import('./placeMap.ts')
    const { PlaceMap } = await fetchPart(load, (view) => this.setContent(view))
    if (this.destroyed) return
    this.setContent('')
    try {
      this.map = new PlaceMap(this.el, this.config.centre, this.config.zoom)
      this.config.onReady?.(this.map)
    } catch (error) {
      errors.report(error)
      if (!this.map) this.setContent(stateView('failed'))
    }
  }
}
