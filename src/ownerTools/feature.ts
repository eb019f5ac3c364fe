import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { titleCase } from './actionKinds.ts'
import { openAction } from './actionPage.ts'
import { analytics } from './analytics.ts'
import { customerActions } from './customerActions.ts'
import { customers } from './customers.ts'
import './ownerTools.css'
import { pushScheduler } from './pushScheduler.ts'

export const feature: Feature = {
  publish() {
    for (const record of [customerActions, analytics, customers, pushScheduler]) publish(record)
    publish({
      UserActionsWidget: {
        titleCase,
        /** Opens the page of an action. `callback` runs once the page is there, or could not be had. */
        _getActionDetails(id: string | number, title: string, callback?: () => void): void {
          void openAction(id, title).then(callback)
        },
      },
    })
  },
  tabTypes: {
    user_actions: {
      bar: (tab) => customerActions.createUserActionsWidget(tab.label, { isMainTab: true }, tab.tab_id, tab),
      list: (tab) => customerActions.createUserActionsWidget(tab.label, {}, tab.tab_id, tab),
    },
    user_analytics: {
      bar: (tab) => analytics.createUserAnalyticsWidget(tab.label, { isMainTab: true, tab }),
      list: (tab) => analytics.createUserAnalyticsWidget(tab.label, { tab }),
    },
    user_crm: {
      bar: (tab) => customers.createUserCRMWidget(tab.label, { isMainTab: true }, tab.tab_id, tab),
      list: (tab) => customers.createUserCRMWidget(tab.label, {}, tab.tab_id, tab),
    },
    user_push: {
      bar: (tab) => pushScheduler.createUserPushWidget(tab.label, { isMainTab: true }, tab.tab_id, tab),
      list: (tab) => pushScheduler.createUserPushWidget(tab.label, { isMainTab: false }, tab.tab_id, tab),
    },
  },
}
