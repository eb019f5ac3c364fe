import { isRecord } from '../../core/isRecord.ts'
import { person } from '../../core/person.ts'
import { hasError, jsonOf } from '../../core/request.ts'
import { resolveApi, type TypedValue } from '../../core/tools/resolveApi.ts'
import { alerts } from '../../ui/alerts.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import type { RecordSource } from './sources.ts'
import type { ListApi, RecordListOptions, Row } from './types.ts'

/** The records of a service. They are asked for once, and kept. */
export class ServiceRecords implements RecordSource {
  /** When the rows came. */
  fetchedAt = new Date()
  private readonly api: ListApi
  private readonly options: RecordListOptions
  private kept: readonly Row[] | false = false
  /** For whom, as `person` counts. */
  private keptFor = person.changes
  private asking: Promise<readonly Row[] | false> | undefined

  constructor(api: ListApi, options: RecordListOptions) {
    this.api = api
    this.options = options
  }

  rows(): readonly Row[] {
    return this.kept || []
  }

  /** The service keeps its records itself: a form that changes one sends it there. */
  save(_item: unknown, position = 0): number {
    return position
  }

  remove(): void {}

  /** The next look at the rows asks for them again. */
  forget(): void {
    this.kept = false
  }

  /** The rows; false when they could not be had, which the user has been told. */
  async fetch(isForced = false): Promise<readonly Row[] | false> {
    const { changes } = person
    if (this.keptFor !== changes) {
      this.keptFor = changes
      this.kept = false
      this.asking = undefined
    }
    if (this.kept && !isForced) return this.kept
    const asking = (this.asking ??= this.ask().finally(() => {
      if (this.asking === asking) this.asking = undefined
    }))
    const rows = await asking
    return changes === person.changes ? (this.kept = rows) : this.fetch()
  }

  private async ask(): Promise<readonly Row[] | false> {
    const form = valuesOf(this.api.params)
    const reply = await waitingRequest(this.api.url, { form }, 'Please wait...')
    if (reply.ended !== 'answer') {
      console.error('error_no_response(form_api)', reply)
      alerts.alertConnectionError(200)
      return false
    }
    const rows = this.rowsOf(jsonOf(reply))
    if (rows) {
      this.fetchedAt = new Date()
      return rows
    }
    console.error('error_invalid_response(form_api)', reply.text)
    alerts.alertApiError(120)
    return false
  }

  private rowsOf(answer: unknown): Row[] | undefined {
    const { apiProcess = (reply) => reply, apiProcessEach = (row) => row } = this.options
    if (typeof answer !== 'object' || answer === null || hasError(answer)) return undefined
    const rows = apiProcess(answer)
    if (Array.isArray(rows)) return rows.map((row: Row) => apiProcessEach(row))
    return isRecord(rows) && rows.status === 'fail' ? [] : undefined
  }
}

function valuesOf(params: ListApi['params'] = {}): Record<string, unknown> {
  const value = (param: unknown) =>
    isRecord(param) ? resolveApi.resolveAPI({ param: param as unknown as TypedValue }).param : param
  return Object.fromEntries(Object.entries(params).map(([name, param]) => [name, value(param)]))
}
