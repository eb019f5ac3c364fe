import { isRecord } from '../core/isRecord.ts'
import { keptAnswer } from '../core/keptAnswer.ts'
import { jsonOf, request, type RequestOptions } from '../core/request.ts'
import { person } from '../core/person.ts'
import { settings } from '../core/settings.ts'
import { Store } from '../screen/index.ts'
import { startPatience, userKey } from './service.ts'
import type { ChartAlerts } from './types.ts'
import { variables } from './variables.ts'

/** The questions that the builder suggests, for the lists that show them. */
export const suggestionRows = new Store<ChartAlerts>()

export const suggestions = {
  /** Loads them for the start. Without an answer, those of the last time stay. */
  async getChartAlerts(): Promise<void> {
    const { changes } = person
    if (suggestionRows.getCount() > 0) take({ alerts: [] })
    const options = { ...query(), timeout: startPatience }
    const { value } = await keptAnswer('ChartAlerts', address(), readSuggestions, options)
    if (changes === person.changes) take(value ?? { alerts: [] })
  },

  /** Loads them anew. Without an answer, nothing changes. */
  async refresh(): Promise<void> {
    const asked = request(address(), { ...query(), timeout: settings.chat_timeout })
    const reply = await person.ifStillHere(asked)
    const answer = reply && readSuggestions(jsonOf(reply))
    if (answer) take(answer)
  },
}

function take(answer: { alerts: ChartAlerts[] }): void {
  variables.jsonChartAlerts = answer
  suggestionRows.load(answer.alerts)
}

function readSuggestions(answer: unknown): { alerts: ChartAlerts[] } | undefined {
  if (answer == null) return undefined
  const alerts = isRecord(answer) && Array.isArray(answer.alerts) ? answer.alerts : []
  return { alerts: alerts.filter(isRecord) as unknown as ChartAlerts[] }
}

function address(): string {
  return `${settings.serviceURL}getAlerts.php`
}

function query(): RequestOptions {
  return { query: { appcode: settings.appcode, key: userKey() }, fresh: true }
}
