export { MapView } from './mapView.ts'
export type { MapMarker, PlaceMap, Position } from './placeMap.ts'
