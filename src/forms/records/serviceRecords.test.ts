import { expect, test, vi } from 'vitest'
import { local } from '../../core/local.ts'
import { alerts } from '../../ui/alerts.ts'
import { ServiceRecords } from './serviceRecords.ts'
import type { RecordListOptions } from './types.ts'

const url = 'https://suppliers.example/list'

/** Answers each request with the next of these, and notes what was sent. */
function answerWith(...replies: (string | undefined)[]): string[] {
  const sent: string[] = []
  vi.stubGlobal('fetch', (_: string, { body }: { body: URLSearchParams }) => {
    sent.push(String(body))
    const reply = replies.shift()
    return reply === undefined ? Promise.reject(new Error('Offline')) : Promise.resolve(new Response(reply))
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  return sent
}

function watchAlerts() {
  return {
    refused: vi.spyOn(alerts, 'alertApiError').mockReturnValue(undefined as never),
    offline: vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(undefined as never),
  }
}

const cases: [reply: string | undefined, rows: unknown, told?: 'refused' | 'offline', uid?: number][] = [
  ['[{"name":"Mill"}]', [{ name: 'Mill' }]],
  ['[]', []],
  ['{"status":"fail"}', []],
  ['{"error":"No such user"}', false, 'refused', 120],
  ['{"status":"odd"}', false, 'refused', 120],
  ['<html>', false, 'refused', 120],
  ['', false, 'refused', 120],
  [undefined, false, 'offline', 200],
]

test.each(cases)('the reply %s', async (reply, rows, told, uid) => {
  answerWith(reply)
  const shown = watchAlerts()
  expect(await new ServiceRecords({ url }, {}).fetch()).toEqual(rows)
  expect(shown.refused.mock.calls).toEqual(told === 'refused' ? [[uid]] : [])
  expect(shown.offline.mock.calls).toEqual(told === 'offline' ? [[uid]] : [])
})

test('rows are asked for once, until they are forced, forgotten or could not be had', async () => {
  const sent = answerWith('[{"n":1}]', '[{"n":2}]', '[{"n":3}]', undefined, '[{"n":5}]')
  watchAlerts()
  const records = new ServiceRecords({ url }, {})
  // Two who ask at the same time get the same answer.
  await Promise.all([records.fetch(), records.fetch()])
  expect(await records.fetch()).toEqual([{ n: 1 }])
  expect(await records.fetch(true)).toEqual([{ n: 2 }])
  records.forget()
  expect(await records.fetch()).toEqual([{ n: 3 }])
  expect(await records.fetch(true)).toBe(false)
  expect(await records.fetch()).toEqual([{ n: 5 }])
  expect(sent).toHaveLength(5)
})

test('only the name and password of the tab login are looked up; the reply and its rows can be changed', async () => {
  const sent = answerWith('{"list":[{"name":"mill"}]}')
  local.setItem('login_user', 'ann')
  const params = {
    a: 'get',
    user: { type: 'app', value: 'user' },
    town: { type: 'field', value: 'town' },
    open: { type: 'fixed', value: true },
  }
  const options: RecordListOptions = {
    apiProcess: (reply) => (reply as { list: unknown }).list,
    apiProcessEach: (row) => ({ ...row, name: String(row.name).toUpperCase() }),
  }
  expect(await new ServiceRecords({ url, params }, options).fetch()).toEqual([{ name: 'MILL' }])
  expect(sent).toEqual(['a=get&user=ann&town=town&open=true'])
})
