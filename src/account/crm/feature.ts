import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import { userIntegration } from './userIntegration.ts'

export const feature: Feature = {
  publish: () => publish(userIntegration),
  tabTypes: {
    user_integration: {
      bar: (tab) => userIntegration.createUserIntegrationWidgetTab(tab.label, { isMainTab: true, tab }),
      list: (tab) => userIntegration.createUserIntegrationWidgetTab(tab.label, { tab }),
    },
  },
}
