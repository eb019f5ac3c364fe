import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { suggestions } from './suggestions.ts'
import { variables } from './variables.ts'

/** What the start of an app with charts waits for. */
export const feature: Feature = {
  prefetch: () => suggestions.getChartAlerts(),
  onUserChange() {
    if (state.chart_is_in_app) void suggestions.getChartAlerts()
  },
  missing: () => (state.chart_is_in_app && !variables.jsonChartAlerts ? 'loading chart' : undefined),
}
