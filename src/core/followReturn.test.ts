import { expect, test, vi } from 'vitest'
import { errors } from './errors.ts'
import { followReturn } from './followReturn.ts'

test('each hears once of a return, whatever fails beside it, and nothing while the app is being left', () => {
  const report = vi.spyOn(errors, 'report').mockReturnValue()
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const tell = vi.fn()
  followReturn(() => {
    throw new Error('broken')
  })
  followReturn(tell)
  const stop = followReturn(tell)
  const callsAfter = (event: string) => {
    window.dispatchEvent(new Event(event))
    return tell.mock.calls.length
  }
  expect(callsAfter('visibilitychange')).toBe(0)
  isHidden.mockReturnValue(false)
  expect(callsAfter('visibilitychange')).toBe(1)
  expect(callsAfter('online')).toBe(2)
  stop()
  expect(callsAfter('online')).toBe(2)
  expect(report).toHaveBeenCalledTimes(3)
})
