import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { alerts } from '../ui/alerts.ts'
import { Repository, type EventsQuery } from './repository.ts'
import type { EventRecord } from './types.ts'

let repository: Repository
let answer: unknown
let asked: string[]

const event = (event_id: number, event_date: string | null): EventRecord => ({
  event_id,
  event_name: `Event ${event_id}`,
  event_date,
})
const ids = async (query?: EventsQuery) => (await repository.getData(query))?.map(({ event_id }) => event_id)

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2025, 0, 15, 12), toFake: ['Date'] })
  state.json_AboutInfo = { app_timezone: 'Europe/London' }
  repository = new Repository({ tabId: '7', tabType: 'tab' })
  asked = []
  vi.stubGlobal(
    'fetch',
    async (_: string, { body, signal }: { body: URLSearchParams; signal: AbortSignal }) => {
      asked.push(['month', 'range', 'day'].map((name) => body.get(name) ?? '').join(' '))
      const reply = answer
      await new Promise((resolve) => setTimeout(resolve))
      if (signal.aborted || reply instanceof Error) throw new Error('no answer')
      return new Response(JSON.stringify(reply))
    },
  )
})
afterEach(() => void vi.useRealTimers())

test.each<[EventsQuery, string]>([
  [{}, '12-2024 12-month '],
  [{ month: '2-2025', day: '15' }, '1-2025 12-month 15'],
  [{ month: '12-2024', range: '4-month' }, '11-2024 4-month '],
  [{ month: '2-2025', direction: 'back', range: '3-month' }, '12-2024 3-month '],
  [{ forDay: '2025-03-05', day: '15' }, '3-2025 12-month '],
])('a question for %o asks the service for "%s"', async (query, sent) => {
  answer = { events: [] }
  await repository.getData(query)
  expect(asked).toEqual([sent])
})

test('what is known answers the same window and the days it holds, and only a day beyond it is asked for', async () => {
  answer = [{ error: null, events: [null, event(1, '2025-1-20'), event(2, '2025-02-03'), event(3, null)] }]
  expect(await ids({ month: '2-2025', day: '15' })).toEqual([1, 2, 3])
  answer = { events: [event(4, '2025-01-03')] }
  expect(await ids({ month: '2-2025' })).toEqual([1, 2, 3])
  expect(await ids({ forDay: '2025-01-20' })).toEqual([1])
  expect(await ids({ forDay: '2025-12-31' })).toEqual([])
  expect(asked).toHaveLength(1)
  // Its month was asked for from the 15th on.
  expect(await ids({ forDay: '2025-01-03' })).toEqual([4])
  expect(asked).toHaveLength(2)
})

test('upcoming events come first, and the latest booking before the others', async () => {
  const events = [
    event(1, '2025-01-13'),
    event(2, '2025-01-14'),
    event(3, '2025-01-15'),
    event(4, '2025-02-01'),
  ]
  answer = { action: 'tab', events }
  expect(await ids({ forceReload: true })).toEqual([3, 4, 2, 1])
  answer = { action: 'user', events }
  expect(await ids({ forceReload: true })).toEqual([4, 3, 2, 1])
})

test('a later question replaces the one on its way, without a word; a day waits for its answer', async () => {
  const tell = vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(null as never)
  answer = { events: [event(1, '2025-01-20')] }
  const first = ids({ month: '1-2025' })
  const second = ids({ month: '2-2025' })
  const day = ids({ forDay: '2025-01-20' })
  expect([await first, await second, await day]).toEqual([undefined, [1], [1]])
  expect(asked).toHaveLength(2)
  expect(tell).not.toHaveBeenCalled()
})

test('a failure is told unless nobody asked, and leaves what is known', async () => {
  const offline = vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(null as never)
  const refused = vi.spyOn(alerts, 'alertApiError').mockReturnValue(null as never)
  answer = { events: [event(1, '2025-01-20')] }
  await ids()
  for (answer of [new Error('offline'), { error: {} }, null]) {
    expect(await ids({ forceReload: true, isWatched: () => false })).toBeUndefined()
    expect(await ids({ forceReload: true })).toBeUndefined()
  }
  expect(offline.mock.calls).toEqual([[226]])
  expect(refused.mock.calls).toEqual([[128], [128]])
  expect(await ids()).toEqual([1])
})
