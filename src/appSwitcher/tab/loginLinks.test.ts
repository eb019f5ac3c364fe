import { expect, test, vi } from 'vitest'
import { settings } from '../../core/settings.ts'
import { loginLinks } from './loginLinks.ts'
import { logins } from './logins.ts'

test.each([
  ['https://m.{domain}/cafe/token', ['session', 'cafe', 'token']],
  ['https://m.{domain}/cafe', ['name', 'cafe']],
  ['https://m.{domain}', []],
  ['https://cafe.{domain}/any/path', ['name', 'cafe']],
  ['https://other.example/?{domain}', []],
  ['https://other.example/promo/cafe', ['name', 'cafe']],
  ['cafe', ['name', 'cafe']],
  ['https://other.example/cafe/ token ', ['session', 'cafe', 'token']],
  ['https://other.example/a/b/c', []],
])('the code %s logs in with %j', (text, login) => {
  const done: string[] = []
  vi.spyOn(logins, 'sessionLogin').mockImplementation((...parts) => {
    done.push('session', ...parts)
    return Promise.resolve()
  })
  vi.spyOn(logins, 'onAppload').mockImplementation((code = '') => {
    done.push('name', code)
    return Promise.resolve()
  })
  loginLinks.follow(text.replace('{domain}', settings.previewLinkDomain))
  expect(done).toEqual(login)
})
