import { expect, test } from 'vitest'
import { ExpressionEvaluator } from './evaluator.ts'

test.each([
  ["1 + '2'", '12'],
  ["'3' * 2", 6],
  ["'a' < 'b'", true],
  ["'10' < 9", false],
  ["'x' >= 1", false],
  ['null == 0', false],
  ["1 == '1' && true == 1 && 1 !== '1'", true],
  ['2 + 3 * 4 - 10 / 4 % 2', 13.5],
  ['10 - 2 - 3', 5],
  ['-(1 + 2) * +"2" + !0', -5],
  ['(12. + 0.5) * 2', 25],
  ['29.99 * 7', 209.93],
  ['100.1 - 99.9', 0.2],
  ['0.3 - 0.1 - 0.2', 0],
  ['12000000 * 1.1', 13200000],
  ['10000000000 * 1.1', 11000000000],
  ['100 / 3', 100 / 3],
  ["0 || '' || 'last'", 'last'],
  ["false ? 1 : null ? 2 : 'three'", 'three'],
  ["'it\\'s' + \" \\\\ok\"", "it's \\ok"],
  ["value >= 3 && name == 'é'", true],
  ['list', '[1,{"a":2}]'],
  // What isn't asked for can't fail.
  ['true || missing', true],
])('%s', (expression, value) => {
  expect(ExpressionEvaluator.evaluate(expression, { value: 3, name: 'é', list: [1, { a: 2 }] })).toBe(value)
})

test.each([
  'missing',
  'constructor',
  'nothing',
  'value.length',
  'alert(1)',
  'value = 1',
  'value[0]',
  '1 +',
  '1 2',
  '(1',
  "'open",
  '1 ? 2',
  '',
  '('.repeat(100_000),
])('fails: %.20s', (expression) => {
  expect(ExpressionEvaluator.evaluate(expression, { value: 3, nothing: undefined })).toBeUndefined()
})
