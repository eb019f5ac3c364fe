import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import { Twitter } from './twitterClient.ts'

/** No screen of the player calls the client: it is there for patches. */
export const feature: Feature = { publish: () => publish({ Twitter }) }
