import { expect, test } from 'vitest'
import { person } from '../core/person.ts'
import { userSession } from '../services/session.ts'
import { followOtherTabs } from './otherTabs.ts'

test('a window hears at once that another one has emptied the store, and the login with it', () => {
  followOtherTabs()
  userSession.setSession({ userId: '41', userAccessToken: 'access' })
  const { changes } = person
  localStorage.clear()
  window.dispatchEvent(new StorageEvent('storage'))
  expect(person.changes).toBe(changes + 1)
})
