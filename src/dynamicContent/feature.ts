import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import './dynamicContent.css'
import { repository } from './topics.ts'
import { topicPages, topicsTab } from './topicsTab.ts'

export const feature: Feature = {
  publish() {
    publish(topicsTab)
    publish(topicPages)
    publish({ REPOSITORY: repository })
  },
  tabTypes: {
    dynamicContent: {
      bar: (tab) => topicsTab.showDynamicContentPanel(tab.label, true, tab),
      list: (tab) => topicsTab.showDynamicContentPanel(tab.label, false, tab),
    },
  },
}
