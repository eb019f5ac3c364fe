import type { Feature } from '../core/feature.ts'
import { publishNames } from './names.ts'
import { preferences } from './preferences.ts'
import './preferences.css'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    preferences: {
      bar: (tab) => preferences.open(tab.label, { tab, isMainTab: true }),
      list: (tab) => preferences.open(tab.label, { tab }),
      buttons: () => [],
    },
  },
  calls: {
    startUserPreferences: () => preferences.start(),
    createPreferences: (title, options) => preferences.open(title, options),
  },
}
