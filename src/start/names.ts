import { publish, publishModule } from '../core/publish.ts'
import { Patch, patch, patchScope } from './patches.ts'
import { position } from './position.ts'
import { updates } from './updateManager.ts'

export function publishNames(): void {
  publish(position)
  publish(updates)
  publish(patchScope)
  publishModule('app', { Patch, patch })
}
