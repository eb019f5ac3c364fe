import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../bridge/phone.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { userSession } from './session.ts'
import { userApi } from './user.ts'
import { userProfile } from './userProfile.ts'

vi.mock('../bridge/phone.ts', { spy: true })

beforeEach(() => {
  localStorage.clear()
  userSession.clearSession()
  for (const name of Object.keys(calls) as (keyof typeof calls)[]) delete calls[name]
})

test('account details reach the stored keys, the loyalty balance, the offers and the way back to the cart', () => {
  const balances: unknown[] = []
  calls.account_setLoyalty = (balance) => balances.push([state.addToLoyalty, balance])
  calls.updateShippingCost = () => {
    throw new Error('no cart')
  }
  calls.resetAccountPages = vi.fn()
  calls.changeToTabType = vi.fn()
  state.firstOffer = { type: 'fixed', value: 2 }
  state.returnToCartUntil = new Date(Date.now() + 1000)
  const details = {
    user_fullname: null,
    user_email: 'a@b.test',
    user_loyalty_available: '0',
    user_total_spend: '0.01',
  }
  userProfile.takeOver(details)
  userProfile.takeOver({
    user_loyalty_available: 0,
    user_total_spend: '0.00',
  })
  expect(balances).toEqual([[true, 0]])
  expect(state.addToLoyalty).toBe(false)
  expect(details.user_fullname).toBe('')
  expect([state.firstOffer, local.getItem('first_offer_redeemed')]).toEqual([false, 'true'])
  expect(calls.resetAccountPages).toHaveBeenCalledTimes(2)
  expect(vi.mocked(calls.changeToTabType).mock.calls).toEqual([['cart']])
})

test('older keys fill only what is missing, and a logout removes both', () => {
  local.setItem('account_name', 'Ann')
  local.setItem('account_email', 'old@b.test')
  local.setItem('user_email', '')
  local.setItem('user_phone', 'NULL')
  localStorage.setItem('account_phone', '123')
  userProfile.moveOlderKeys()
  expect(userProfile.formValues()).toMatchObject({
    user_fullname: 'Ann',
    user_email: '',
    user_phone: '',
  })
  userProfile.forget()
  expect(localStorage).toHaveLength(0)
})

test('the device report waits for the device id, and its answer may end the first offer and the login', async () => {
  vi.useFakeTimers()
  const asked: Record<string, string>[] = []
  vi.stubGlobal('fetch', (url: string) => {
    asked.push(Object.fromEntries(new URL(url).searchParams))
    return Promise.resolve(Response.json({ info: { hasPastOrders: true, isBlocked: true } }))
  })
  const logout = (calls.logout_clear_list = vi.fn())
  expect(userApi.sendUserDeviceInfo('getLocationError')).toBe(false)
  expect(userApi.sendUserDeviceInfo('app_state_active')).toBe(false)
  vi.mocked(phone).mockReturnValue({ device: { uuid: 'phone-1', platform: 'iOS' }, plugins: {} })
  local.setItem('lat', state.defaultLoc.lat)
  local.setItem('lon', '1.5')
  local.setItem('deviceToken', 'push')
  await vi.advanceTimersByTimeAsync(500)
  expect(asked).toHaveLength(1)
  expect(asked[0]).toMatchObject({
    trigger: 'setTimeout',
    device_uuid: 'phone-1',
    platform: '0',
    device_token: 'push',
  })
  expect(asked[0]).toMatchObject({ lon: '1.5', is_app_preview: 'false' })
  expect(asked[0]).not.toHaveProperty('lat')
  expect(local.getItem('first_offer_redeemed')).toBe('true')
  expect(logout).toHaveBeenCalledWith('yes')

  local.setItem('last_appcode', 'changer')
  userApi.sendUserDeviceInfo('setDeviceToken')
  expect(asked[1]).not.toHaveProperty('device_token')
  vi.useRealTimers()
  state.device_uuid = 'dev'
})
