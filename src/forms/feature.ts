import type { Feature } from '../core/feature.ts'
import './forms.css'
import { publishNames } from './names.ts'
import { forms } from './openForm.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    form: {
      bar: (tab) => forms.showMoreFormPanel(tab.label, { tab, isMainTab: true }, tab.tab_id),
      list: (tab) => forms.showMoreFormPanel(tab.label, { tab }, tab.tab_id),
    },
  },
}
