import { expect, test, vi } from 'vitest'
import { keptAnswer } from './keptAnswer.ts'
import { local } from './local.ts'

test('an answer that never comes is given up: soon for a copy, later without one', async () => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'fetch',
    (_: string, { signal }: RequestInit) =>
      new Promise((_done, fail) => signal?.addEventListener('abort', () => fail(new Error('aborted')))),
  )
  const ask = () => keptAnswer('courses', 'https://builder.example/courses', (json) => json ?? undefined)
  const reply = { ended: 'timeout' }

  const first = ask()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await first).toEqual({ value: undefined, isFresh: false, reply })

  local.keep('courses', '["Bread"]')
  const second = ask()
  await vi.advanceTimersByTimeAsync(8000)
  expect(await second).toEqual({ value: ['Bread'], isFresh: false, reply })
  vi.useRealTimers()
})
