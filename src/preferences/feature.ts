import type { Feature } from '../core/feature.ts'
import { publishModule } from '../core/publish.ts'
import { UserPreferences, userPreferences } from './userPreferences.ts'

export const feature: Feature = {
  publish: () => publishModule('', { UserPreferences, userPreferences }),
}
