import { publish } from '../core/publish.ts'
import { decorations } from './decorations.ts'
import { directoryData } from './directoryData.ts'
import { DIRECTORY_REPOSITORY } from './directoryStore.ts'

export function publishNames(): void {
  publish({ DIRECTORY_REPOSITORY })
  publish(directoryData)
  publish(decorations)
}
