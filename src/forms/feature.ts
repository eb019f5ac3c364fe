import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { FormWidget } from './form.ts'
import './forms.css'
import { publishNames } from './names.ts'
import { forms } from './openForm.ts'
import { photos } from './photos.ts'

export const feature: Feature = {
  publish: publishNames,
  onUserChange({ hasLeft }) {
    if (!hasLeft) return
    for (const widget of Object.values(state.widgets)) {
      // A record is saved as it is changed, and stays.
      if (widget instanceof FormWidget && !widget.parent) widget.reset()
    }
    // Those of a form that was open before the page was loaded again.
    void photos.removeUnused()
  },
  tabTypes: {
    form: {
      bar: (tab) => forms.showMoreFormPanel(tab.label, { tab, isMainTab: true }, tab.tab_id),
      list: (tab) => forms.showMoreFormPanel(tab.label, { tab }, tab.tab_id),
    },
  },
}
