import { publish } from '../core/publish.ts'
import { defaultLocation } from './defaultLocation.ts'
import { menuData } from './menuData.ts'

export function publishNames(): void {
  publish(menuData)
  publish(defaultLocation)
}
