export { MapView } from './mapView.ts'
export type { MapMarker, Position } from './placeMap.ts'
