import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hashParams } from './hashParams.ts'
import { imageUrl } from './imageUrl.ts'
import { urlTools } from './url.ts'

beforeEach(() => {
  hashParams.DEBUG = false
})
afterEach(() => history.replaceState(null, '', '#'))

test('query parameters', () => {
  expect(urlTools.getParams('page?a=1&b=x+y&a=2&c=%26&d=')).toEqual({ a: '2', b: 'x y', c: '&', d: '' })
  expect(urlTools.paramsToObject('&x&y=1')).toEqual({ 'x&y': '1' })
  expect(urlTools.paramsToObject('')).toEqual({})
  expect(urlTools.getParam('page?a=1', 'a')).toBe('1')
  expect(urlTools.getParam('page?a=1', 'constructor')).toBeNull()
  expect(() => urlTools.getParams('page?a=%')).toThrow(URIError)
})

test('fragment parameters are written in base64', () => {
  expect(hashParams.getAllParams()).toEqual({})
  hashParams.setParam('crm', 'u|t')
  expect(location.hash).toBe(`#~${btoa('crm=u|t')}`)
  hashParams.setParam('b', '2')
  expect(hashParams.getParam('crm')).toBe('u|t')
  hashParams.removeParam('crm')
  hashParams.removeParam('toString')
  expect(hashParams.getAllParams()).toEqual({ b: '2' })
  hashParams.removeParam('b')
  expect(location.hash).toBe('#~')
  expect(hashParams.getAllParams()).toEqual({})
})

test('plain fragment parameters stay plain, and leave no entry in the history', () => {
  const entries = history.length
  location.hash = '#crm=u|t&flag&x=1=2'
  const push = vi.spyOn(history, 'pushState')
  expect(hashParams.getAllParams()).toEqual({ crm: 'u|t', flag: undefined, x: '1' })
  hashParams.removeParam('crm')
  expect(location.hash).toBe('#flag&x=1')
  expect(push).not.toHaveBeenCalled()
  expect(history.length).toBeLessThanOrEqual(entries + 1)
})

test('insecure pictures come through the proxy', () => {
  expect(imageUrl.appendImageProxy('http://a.test/b?c=1')).toMatch(
    /services\/proxies\/imageProxy\.php\?url=http%3A%2F%2Fa\.test%2Fb%3Fc%3D1$/,
  )
  for (const address of ['https://a.test/b', '']) expect(imageUrl.appendImageProxy(address)).toBe(address)
})
