import { beforeEach, expect, test } from 'vitest'
import { userAddresses } from '../../addresses/index.ts'
import { state } from '../../core/state.ts'
import { details, type DetailsMode } from './details.ts'

const typed = (more = {}) => ({
  user_fullname: 'Ann Lee',
  user_phone: '',
  user_email: 'ann@x.test',
  user_password: '',
  user_repassword: '',
  ...more,
})
const home = {
  type: 'delivery',
  line1: '3 Lock Cottages',
  city: 'Harrowby',
  postal_code: 'HY4',
  lat: '1',
  lon: '2',
}

beforeEach(() => {
  userAddresses.addresses = [home]
  state.currentPosForDirectory = { lat: 53, lon: -5 }
})

test.each<[DetailsMode, object, string | undefined]>([
  ['login', { user_email: '' }, 'Please enter an email / username'],
  ['login', {}, 'Please provide your password.'],
  ['login', { user_password: 'a', user_repassword: 'b' }, undefined],
  [
    'create',
    { user_password: 'a', user_repassword: 'b' },
    'Please check that your password and repeated password are the same.',
  ],
  ['update', { user_password: 'a' }, undefined],
])('to %s with %j: %s', (mode, more, problem) => {
  expect(details.problemWith(mode, typed(more))?.[1]).toBe(problem)
})

test('an account needs an address', () => {
  userAddresses.addresses = []
  expect(details.problemWith('update', typed())).toEqual(['', 'Please provide your address.'])
  expect(details.problemWith('login', typed({ user_password: 'a' }))).toBeUndefined()
})

test.each([
  [{}, false],
  [{ user_phone: '1' }, true],
  [{ user_password: 'a', user_repassword: 'a' }, true],
  [{ user_phone: '1', user_password: 'a' }, false],
])('typing %j leaves something to save: %s', (more, expected) => {
  expect(details.hasChanged(typed(more), { user_fullname: 'Ann Lee', user_email: 'ann@x.test' })).toBe(
    expected,
  )
})

test('a new account brings its address, and changed details the position of the phone', () => {
  expect(details.keep('create', typed())).toMatchObject({
    submissionType: 'create',
    user_id: '',
    user_address: '3 Lock Cottages, Harrowby',
    user_postcode: 'HY4',
    addressData: home,
    user_lat: '1',
    user_lng: '2',
  })
  const update = details.keep('update', typed())
  expect(update).toMatchObject({ submissionType: 'update', user_lat: 53, user_lng: -5 })
  expect(update).not.toHaveProperty('user_password')
  expect(update).not.toHaveProperty('addressData')
  expect(update.user_username).toBe('ann@x.test')
  expect(details.keep('update', typed({ user_email: '' }))).not.toHaveProperty('user_username')
})
