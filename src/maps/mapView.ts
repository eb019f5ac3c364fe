import { Component, type ComponentConfig } from '../screen/index.ts'
import { errors } from '../core/errors.ts'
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
    this.setContent(stateView('loading'))
    try {
      const { PlaceMap } = await import('./placeMap.ts')
      if (this.destroyed) return
      this.setContent('')
      this.map = new PlaceMap(this.el, this.config.centre, this.config.zoom)
    } catch (error) {
      console.warn('The map could not be loaded', error)
      this.setContent(stateView('failed', { retry: () => void this.start() }))
      return
    }
    try {
      this.config.onReady?.(this.map)
    } catch (error) {
      errors.report(error)
    }
  }
}
