import type { AnalyticsProfiles, ChartAlerts } from '../../charts/types.ts'
import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of charts: variables, with their values before the start. */
export const chartsState = {
  chart_is_in_app: false,
  analyticsprofile_is_in_app: false,
  /** The questions that the chart tab suggests. */
  jsonChartAlerts: undefined as { alerts: ChartAlerts[] } | undefined,
  /** The user's profiles at the analytics service. */
  jsonAnalyticsProfile: undefined as AnalyticsProfiles | undefined,
  /** The report over a chart tab. */
  report_panel: undefined as OpenPanel,
}

/** What `charts/` does for code that can't import it: nothing so far. */
export interface ChartsCalls {}
