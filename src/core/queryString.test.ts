import { expect, test } from 'vitest'
import { queryString } from './queryString.ts'

const url = 'http://a.test/p?a=1&t=ab==&a=2&a=3&flag#end'

test('reading', () => {
  expect(queryString.getAllParams({ url })).toEqual({ a: ['1', '2', '3'], t: 'ab', 'flag#end': undefined })
  expect(queryString.getParam({ url, name: 't' })).toBe('ab')
  expect(queryString.getParam({ url, name: 'flag#end' })).toBeUndefined()
  expect(queryString.getParam({ url, name: 'constructor' })).toBe(false)
  expect(queryString.getParam({ url })).toBe(false)
})

test('rewriting keeps the other values whole and the fragment at the end', () => {
  expect(queryString.addParam({ url, name: 'n', value: 7 })).toBe(
    'http://a.test/p?a=1,2,3&t=ab==&flag&n=7&#end',
  )
  expect(queryString.addParam({ url, name: 'a', value: 'x' })).toBe('http://a.test/p?a=x&t=ab==&flag&#end')
  expect(queryString.removeParam({ url, name: 'a' })).toBe('http://a.test/p?t=ab==&flag&#end')
  expect(queryString.replaceParamValue({ url, name: 't', value: 'z' })).toBe(
    'http://a.test/p?a=1,2,3&t=z&flag&#end',
  )
  expect(queryString.replaceParamValue({ url: 'p?a=1', name: 'b', value: 'z' })).toBe('p?a=1&')
  expect(queryString.addParam({ url: 'p#end', name: 'b', value: 'z' })).toBe('p?b=z&#end')
  expect(queryString.addParam({ url: 'p#/book?a=1&b=2', name: 'a', value: 'z' })).toBe('p#/book?a=z&b=2&')
  expect(queryString.addParam({ url, name: 'n', value: '' })).toBe(false)
  expect(queryString.removeParam({ url })).toBe(false)
})
