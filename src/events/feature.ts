import type { Feature } from '../core/feature.ts'
import { events } from './events.ts'
import './events.css'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    event: {
      bar: (tab) => events.createEventsPanel(tab.label, { isMainTab: true, tab }, tab.tab_id, tab),
      list: (tab) => events.showMoreEventsWidget(tab),
    },
  },
  calls: {
    showEventsWidget: (tab) => events.showEventsWidget(tab),
  },
}
