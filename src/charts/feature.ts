import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { state } from '../core/state.ts'
import { userSession } from '../services/session.ts'
import './charts.css'
import { chartTab } from './chartTab.ts'
import { profiles } from './profiles.ts'
import { profileTab, updateButtons } from './profileTab.ts'
import { suggestions } from './suggestions.ts'
import { suggestionTab } from './suggestionTab.ts'
import { variables } from './variables.ts'

export const feature: Feature = {
  publish() {
    publish(variables)
    publish(suggestions, ['refresh'])
    publish(profiles, ['refresh', 'followUser'])
    publish(chartTab, ['takeOver'])
    publish(suggestionTab)
    publish(profileTab)
  },
  tabTypes: {
    chart: {
      bar: (tab) => chartTab.createChartPanel(tab.name, tab.label, tab),
      buttons: () => chartTab.buttons(),
    },
    alerts: { bar: (tab) => suggestionTab.createChartAlertPanel(tab.name, tab.label, tab) },
    analyticsprofile: {
      bar: (tab) => profileTab.createAnalyticsProfilePanel(tab.name, tab.label, true, tab),
      list: (tab) => profileTab.showMoreAnalyticsProfilePanel(tab.label, tab.tab_id),
      buttons: updateButtons,
    },
  },
  prefetch(tabs) {
    for (const { name } of tabs) {
      if (name === 'chart') void suggestions.getChartAlerts()
      if (name === 'analyticsprofile' && isKnown()) void profiles.getAnalyticsProfileData()
    }
  },
  missing() {
    if (state.chart_is_in_app && !variables.jsonChartAlerts) return 'loading chart'
    if (state.analyticsprofile_is_in_app && isKnown() && !variables.jsonAnalyticsProfile)
      return 'loading analytics'
    return undefined
  },
}

function isKnown(): boolean {
  return userSession.getUserId() !== null
}
