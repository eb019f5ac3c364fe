import { isRecord } from '../core/isRecord.ts'
import type { RequestOptions } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { readPrintable } from '../core/tools/printable.ts'
import { userSession } from '../services/session.ts'
import type { ChartAnswer, ChartPoint } from './types.ts'

/** Time in ms for what the start of the app waits for. */
export const startPatience = 10_000

export function analyticsAddress(endpoint: string): string {
  return `${settings.analytics_base_url}${endpoint}.php5`
}

/** A query of the analytics service. Each answer counts once: the same question may have another one tomorrow. */
export function analyticsQuery(query: Record<string, unknown>): RequestOptions {
  return { query, timeout: settings.chat_timeout, fresh: true }
}

/** How the services know the user; "null" for a guest. */
export function userKey(): string {
  return String(userSession.getUserId())
}

/** An answer as it came or was stored; undefined when it can't be read. */
export function readAnswer(text: string): ChartAnswer | undefined {
  const answer = readPrintable(text)
  return isRecord(answer) ? answer : undefined
}

export function hasChart(answer: ChartAnswer): boolean {
  return answer.chart_type != null && pointsOf(answer).length > 0
}

/** The points of an answer's chart; none for an answer that is only words. */
export function pointsOf({ data }: ChartAnswer): ChartPoint[] {
  return Array.isArray(data) ? data.filter(isRecord as (point: ChartPoint) => boolean) : []
}
