import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { state } from '../core/state.ts'
import { userSession } from '../services/session.ts'
import './charts.css'
import { chartTab } from './chartTab.ts'
import { ChatScreen } from './chatScreen.ts'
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
  onUserChange: ({ hasLeft }) => ChatScreen.followUser(hasLeft),
  prefetch(tabs) {
    const hasProfile = tabs.some(({ name }) => name === 'analyticsprofile')
    return hasProfile && isKnown() ? profiles.getAnalyticsProfileData() : undefined
  },
  missing() {
    const isAwaited = state.analyticsprofile_is_in_app && isKnown()
    return isAwaited && !variables.jsonAnalyticsProfile ? 'loading analytics' : undefined
  },
}

function isKnown(): boolean {
  return userSession.getUserId() !== null
}
