import { expect, test, vi } from 'vitest'
import { local } from '../local.ts'
import { protectedStore } from '../protectedStore.ts'
import { resolveApi } from './resolveApi.ts'

test('request parameters take the tab login, everything else as it stands', () => {
  const params = {
    u: { type: 'app', value: 'user' },
    p: { type: 'app', value: 'pass' },
    o: { type: 'app', value: 'other' },
    k: { type: 'fixed', value: 'user' },
  }
  expect(resolveApi.resolveAPI(params)).toEqual({ u: '', p: '', o: 'other', k: 'user' })
  local.setItem('login_user', 'ann')
  vi.spyOn(protectedStore, 'getItem').mockImplementation((key) =>
    key === 'login_password' ? 'secret' : null,
  )
  expect(resolveApi.resolveAPI(params)).toEqual({ u: 'ann', p: 'secret', o: 'other', k: 'user' })
})
