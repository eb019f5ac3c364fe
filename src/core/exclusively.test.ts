import { expect, test, vi } from 'vitest'
import { exclusively } from './exclusively.ts'

test.each([
  ['waits', false],
  ['is done', true],
])('work whose lock the browser takes while it %s asks for it again, and runs once', async (_, isRunning) => {
  const lost = new DOMException('The page was away', 'AbortError')
  const request = vi
    .fn((_name: string, hold: () => unknown) => hold())
    .mockImplementationOnce((_name, hold) => {
      if (isRunning) void hold()
      return Promise.reject(lost)
    })
  vi.stubGlobal('navigator', { locks: { request } })
  const work = vi.fn(() => Promise.resolve('done'))
  expect(await exclusively('orders', work)).toBe('done')
  expect(work).toHaveBeenCalledOnce()
  expect(request).toHaveBeenCalledTimes(2)
  // The same error of the work itself is its caller's.
  await expect(exclusively('orders', () => Promise.reject(lost))).rejects.toBe(lost)
  expect(request).toHaveBeenCalledTimes(3)
})
