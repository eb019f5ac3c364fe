/** What the analytics service answers to a question. All of it may be missing. */
export interface ChartAnswer {
  id?: string | number
  /** The answer in words, as HTML; empty or "error" when there is none. */
  introduction?: string
  /** "piechart", "bargraph", "areagraph", "linegraph", "worldmap" or empty. */
  chart_type?: string
  data?: ChartPoint[]
  chart_title?: string
  chart_total?: string | number
  chart_total_title?: string
  /** Colours as style sheets write them. */
  chart_color?: string
  chart_text_color?: string
  chart_background_color?: string
  /** There only when the service has refused the user. */
  auth_status?: unknown
}

export interface ChartPoint {
  /** A name, a number, a date or, on the map, a country. */
  label: string
  value: string | number
}

/** A question that the builder suggests. */
export interface ChartAlerts {
  /** "2026-03-05" */
  date: string
  command: string
}

/** One of the web sites or campaigns that the user may ask about. */
export interface AnalyticsProfile {
  id: string | number
  profilename: string
  type: string
}

export interface AnalyticsProfiles {
  introduction: AnalyticsProfile[]
  /** The id of the one that questions are about. */
  activeProfile?: string | number | null
}
