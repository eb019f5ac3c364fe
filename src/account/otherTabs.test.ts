import { beforeAll, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { userSession } from '../services/session.ts'
import { followOtherTabs } from './otherTabs.ts'

beforeAll(followOtherTabs)

test('a window hears at once that another one has emptied the store, and the login with it', () => {
  userSession.setSession({ userId: '41', userAccessToken: 'access' })
  const { changes } = person
  localStorage.clear()
  window.dispatchEvent(new StorageEvent('storage'))
  expect(person.changes).toBe(changes + 1)
})

test('a page that slept while one person left a tab and another came forgets what the first has typed', () => {
  local.setItem('login_user', 'ann')
  window.dispatchEvent(new Event('pagehide'))
  local.setItem('login_user', 'bill')
  const changed = vi.spyOn(person, 'changed')
  window.dispatchEvent(new Event('pageshow'))
  expect(changed.mock.calls).toEqual([[{ hasLeft: true }]])
})
