import type { Feature } from '../core/feature.ts'
import { publishModule } from '../core/publish.ts'
import { dateTools } from './dateTools.ts'
import { localTime } from './localTime.ts'

/** Only features show dates, so the code for them comes with the first features and not with the start. */
export const feature: Feature = {
  publish() {
    publishModule('', { localTime })
    publishModule('tools', { date: dateTools })
  },
  calls: {
    checkLocaleSettings: () => localTime.checkLocaleSettings(),
  },
}
