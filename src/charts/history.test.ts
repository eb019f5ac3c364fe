import { beforeEach, expect, test, vi } from 'vitest'
import { deviceStore } from '../core/deviceStore.ts'
import { local } from '../core/local.ts'
import { history, type Exchange } from './history.ts'

const exchange = (question: string, reply = '{"introduction":"Yes"}'): Exchange => ({
  question,
  reply,
  start: '2026-02-05',
  end: '2026-03-05',
  time: '05 Mar 2026 14:30',
})

beforeEach(() => {
  history.clear()
  localStorage.clear()
})

test('semicolons in questions and answers take no entry apart', () => {
  const [first, second] = [exchange('a; b', '{"introduction":"&pound;5; more"}'), exchange('c')]
  history.add(first)
  history.add(second)
  const [readFirst, readSecond] = history.read()
  expect(readFirst?.question).toBe('a; b')
  expect(JSON.parse(readFirst?.reply ?? '')).toEqual({ introduction: '&pound;5; more' })
  expect(readSecond).toEqual(second)
  expect(local.getItem('chart_start_dates')).toBe('2026-02-05;2026-02-05;')
})

test('a history from before times were kept goes', () => {
  for (const key of ['commands', 'responses', 'start_dates', 'end_dates']) local.keep(`chart_${key}`, 'a;')
  expect(history.read()).toEqual([])
  expect(local.getItem('chart_commands')).toBeNull()
})

test('an answer that does not fit is still shown, and leaves the stored ones whole', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  history.add(exchange('old'))
  const before = { ...localStorage }
  const store = { ...deviceStore }
  vi.spyOn(deviceStore, 'setItem').mockImplementation((key, text) => {
    if (key.endsWith('chart_end_dates') && text !== before[key]) throw new Error('full')
    store.setItem(key, text)
  })
  history.add(exchange('new'))
  expect(history.read().map(({ question }) => question)).toEqual(['old', 'new'])
  expect({ ...localStorage }).toEqual(before)

  vi.restoreAllMocks()
  history.add(exchange('newest'))
  expect(local.getItem('chart_commands')).toBe('old;new;newest;')
})
