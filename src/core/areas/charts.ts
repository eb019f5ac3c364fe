import type { OpenPanel } from '../state.ts'

/** What the player's shared code knows of charts: variables, with their values before the start. */
export const chartsState = {
  chart_is_in_app: false,
  analyticsprofile_is_in_app: false,
  /** The report over a chart tab. */
  report_panel: undefined as OpenPanel,
}
