import type { Panel } from '../screen/index.ts'
import type { AnalyticsProfiles, ChartAlerts, ChartAnswer } from './types.ts'

function monthBefore(date: Date): Date {
  const before = new Date(date)
  before.setMonth(date.getMonth() - 1)
  return before
}

const now = new Date()
/** The end of the month that questions are about until somebody chooses other days, in ms. */
let usualEnd = now.getTime()

/** What the chart tabs share, under the names by which patches know it. */
export const variables = {
  /** The questions that the chart tab suggests. */
  jsonChartAlerts: undefined as { alerts: ChartAlerts[] } | undefined,
  /** The user's profiles at the analytics service. */
  jsonAnalyticsProfile: undefined as AnalyticsProfiles | undefined,
  /** The days that the next question is about. */
  start_date_chart: monthBefore(now) as Date | undefined,
  end_date_chart: now,
  /** The chat page that was shown last. */
  response_panel: undefined as Panel | undefined,
  /** The service's id of the newest answer. */
  chat_lastMessageID: false as string | number | false,
  /** The answer that the open report shows. */
  response: undefined as (ChartAnswer & { start_date: Date }) | undefined,
  /** The profile that the user has tapped last. */
  activeProfileID: undefined as string | number | undefined,
}

/** Phones keep an app open for days: the month that nobody has chosen goes on to today. */
export function renewMonth(): void {
  const { start_date_chart: start, end_date_chart: end } = variables
  if (Number(end) !== usualEnd || Number(start) !== Number(monthBefore(end))) return
  const now = new Date()
  usualEnd = now.getTime()
  variables.start_date_chart = monthBefore(now)
  variables.end_date_chart = now
}
