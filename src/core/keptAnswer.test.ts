import { expect, test, vi } from 'vitest'
import { keptAnswer } from './keptAnswer.ts'
import { local } from './local.ts'
import { person } from './person.ts'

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

test.each([
  ['without a copy', 30_000],
  ['with one', 8000],
])('an answer that came while the phone slept is no late one, %s', async (copy, patience) => {
  vi.useFakeTimers()
  localStorage.clear()
  if (copy === 'with one') local.keep('courses', '["Cake"]')
  let arrive = () => {}
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    return new Promise((done, fail) => {
      arrive = () => done(Response.json(['Bread']))
      signal?.addEventListener('abort', () => fail(new Error('aborted')))
    })
  })
  const asked = keptAnswer('courses', 'https://builder.example/courses', (json) => json ?? undefined, {
    isPublic: true,
  })
  // When the phone wakes, timers that are over come before answers.
  vi.setSystemTime(Date.now() + 60_000)
  await vi.advanceTimersByTimeAsync(patience)
  arrive()
  expect(await asked).toMatchObject({ value: ['Bread'], isFresh: true })
  vi.useRealTimers()
})

test.each([
  [false, [undefined, undefined, 'Bread']],
  [true, ['Cake', 'Bread', 'Bread']],
])(
  'without a connection the next user finds a copy that is public (%s), and its owner always',
  async (isPublic, found) => {
    localStorage.clear()
    const ask = async (user: string) => {
      vi.spyOn(person, 'user').mockReturnValue(user)
      const { value } = await keptAnswer('orders', 'https://a.test', (json) => json ?? undefined, {
        isPublic,
      })
      return value
    }
    const cutOff = () => vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
    // Older versions have not noted whose it was.
    local.keep('orders', '"Cake"')
    cutOff()
    const older = await ask('ann')
    vi.stubGlobal('fetch', () => Promise.resolve(Response.json('Bread')))
    await ask('ann')
    cutOff()
    expect([older, await ask('cara'), await ask('ann')]).toEqual(found)
  },
)
