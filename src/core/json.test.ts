import { expect, test } from 'vitest'
import { readJson } from './json.ts'

test.each([
  ['{"tabs":[null,{"id":1},null]}', { tabs: [{ id: 1 }] }],
  ['[{"days":[null,"Monday"]},null]', [{ days: [null, 'Monday'] }]],
  ['{"price":null}', { price: null }],
  ['[null]', [null]],
  ['{', null],
])('%s gives %j: lists of records have no gaps', (text, value) => {
  expect(readJson(text)).toEqual(value)
})
