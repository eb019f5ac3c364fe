import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { preferences } from './preferences.ts'
import './preferences.css'
import { UserPreferences, userPreferences } from './userPreferences.ts'

export const feature: Feature = {
  publish() {
    publishModule('', { UserPreferences, userPreferences })
    publish(preferences)
  },
  tabTypes: {
    preferences: {
      bar: (tab) => preferences.createPreferencesWidgetTab(tab.label, { tab, isMainTab: true }),
      list: (tab) => preferences.createPreferencesWidgetTab(tab.label, { tab }),
      buttons: () => [],
    },
  },
  calls: {
    startUserPreferences: () => preferences.__initUserPreferences(),
    createPreferencesWidgetTab: (title, options) => preferences.createPreferencesWidgetTab(title, options),
  },
}
