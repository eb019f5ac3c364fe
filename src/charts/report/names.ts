import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import { report } from './report.ts'
import { worldMap } from './worldMap.ts'

/** The report, which comes at its first use, under its names for patches. */
export const feature: Feature = {
  publish() {
    publish(report)
    publish(worldMap)
  },
}
