import { expect, test } from 'vitest'
import { extremes, labelsOf } from './chartData.ts'

const points = (...labels: string[]) => labels.map((label) => ({ label, value: '1' }))

test.each([
  ['numbers are days from the first one on', ['1', '2', '3', '4', ''], [' 30', ' 31', ' 01', ' 02', ' 03']],
  ['dates are their own days', ['2026-01-05', '7 Jan 2026', 'Fri, Jan 9, 2026'], [' 05', ' 07', ' 09']],
  ['names stay, also those that a browser takes for dates', ['Page 3', 'Page 4'], ['Page 3', 'Page 4']],
  ['years stay', ['2025', '2026'], ['2025', '2026']],
  ['months stay', ['March', 'April 2026'], ['March', 'April 2026']],
  ['a mixture stays', ['1', 'Monday'], ['1', 'Monday']],
])('%s', (_, labels, shown) => {
  expect(labelsOf(points(...labels), new Date(2026, 0, 30))).toEqual(shown)
})

test('high and low are whole numbers, whatever stands beside them', () => {
  const data = ['12', '7.9', '£30 visits', 'none'].map((value) => ({ label: '', value }))
  expect(extremes(data)).toEqual({ high: 30, low: 7 })
  expect(extremes([])).toEqual({ high: undefined, low: undefined })
})
