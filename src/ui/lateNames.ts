import type { Feature } from '../core/feature.ts'
import { whenIdle } from '../core/idle.ts'
import { initTasks } from '../core/initTasks.ts'
import { publishModule } from '../core/publish.ts'
import { registry } from '../core/registry.ts'
import { dateTools } from './dateTools.ts'
import { localTime } from './localTime.ts'
import { loadSanitiser } from './ownerHtml.ts'

/** Dates and rarer controls: only features and code outside use them, so their code is not part of the start. */
export const feature: Feature = {
  publish() {
    publishModule('', { localTime })
    publishModule('tools', { date: dateTools })
  },
  /** What content may call but no first screen needs comes once the phone has nothing else to do. */
  restore() {
    const fetchControls = () => {
      void registry.loadFor(['controls'])
      loadSanitiser().catch(() => {})
    }
    initTasks.runAfter({ ref: 'controls', fn: () => whenIdle(fetchControls) })
  },
  calls: {
    checkLocaleSettings: () => localTime.checkLocaleSettings(),
  },
}
