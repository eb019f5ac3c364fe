import { afterEach, expect, test, vi } from 'vitest'
import { Debounce } from './debounce.ts'

afterEach(() => vi.useRealTimers())

test('a repeat is refused until the window of the first action ends', () => {
  vi.useFakeTimers()
  const debounce = new Debounce()
  expect(debounce.shouldPrevent('scan')).toBe(false)
  vi.advanceTimersByTime(499)
  expect(debounce.shouldPrevent('scan')).toBe(true)
  expect(debounce.shouldPrevent('other')).toBe(false)
  vi.advanceTimersByTime(1)
  expect(debounce.shouldPrevent('scan', { debounceMs: 1000 })).toBe(false)
  vi.advanceTimersByTime(999)
  expect(debounce.shouldPrevent('scan')).toBe(true)
  debounce.cancel('scan')
  expect(debounce.shouldPrevent('scan')).toBe(false)
})

test('an action without a name is refused', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(new Debounce().shouldPrevent('')).toBe(true)
  expect(log).toHaveBeenCalledWith('Debounce was not applied. eventRef is required.')
})
