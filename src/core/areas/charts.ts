/** What the player's shared code knows of charts: variables, with their values before the start. */
export const chartsState = {
  chart_is_in_app: false,
  analyticsprofile_is_in_app: false,
  jsonChartAlerts: undefined as unknown,
  jsonAnalyticsProfile: undefined as unknown,
}

/** What `charts/` does for code that can't import it: nothing so far. */
export interface ChartsCalls {}
