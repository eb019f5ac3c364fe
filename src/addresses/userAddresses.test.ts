import { beforeEach, expect, test, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { wait } from '../core/wait.ts'
import { userSession } from '../services/session.ts'
import { feature } from './feature.ts'
import { UserAddresses, userAddresses } from './userAddresses.ts'

let replies: Record<string, unknown>
let sent: Record<string, string>[]
let addresses: UserAddresses

beforeEach(() => {
  localStorage.clear()
  calls.addLogoutButton = () => {}
  userSession.clearSession()
  replies = {}
  sent = []
  addresses = new UserAddresses()
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => {
    const path = new URL(address).pathname.split('/').at(-1) ?? ''
    if (init.body) sent.push(Object.fromEntries(init.body as URLSearchParams))
    if (path in replies && !replies[path]) return Promise.reject(new TypeError())
    return Promise.resolve(Response.json(replies[path] ?? {}))
  })
})

const logIn = () => userSession.setSession({ userId: 41, userAccessToken: 'T' })
const home = {
  address_id: 1,
  type: 'delivery',
  line1: '3 Lock Cottages',
  city: 'Harrowby',
  postal_code: 'HY4 2WL',
}
const work = { address_id: 2, type: 'delivery', line1: '1 Mill Lane', city: 'Harrowby', sort: 0 }
const kept = () => JSON.parse(local.getItem('userAddresses') ?? 'null') as unknown

test('the lowest rank is the primary address, and the earlier one of equals', () => {
  const primary = (...sorts: (number | undefined)[]) => {
    addresses.addresses = [
      { type: 'billing', sort: -5 },
      ...sorts.map((sort, at) => ({ ...home, sort, address_id: at })),
    ]
    return addresses.getPrimaryDeliveryAddress()?.address_id
  }
  expect([primary(0, -1), primary(0, 0), primary(undefined, -1), primary(2, undefined, 1)]).toEqual([
    1, 0, 0, 2,
  ])
  addresses.addresses = [{ type: 'billing' }]
  expect([addresses.getPrimaryAddressString(), addresses.getDeliveryAddressLatLon()]).toEqual(['', null])
})

test('an address is written without gaps, and orders carry it with the names of the account', () => {
  expect(addresses.formatAddress({ ...home, line2: '', state: undefined })).toBe(
    '3 Lock Cottages, Harrowby, HY4 2WL',
  )
  // Keyboards add a blank.
  local.setItem('user_fullname', 'Ann Mary Lee ')
  local.setItem('account_phone', '01632')
  const own = { ...home, firstname: 'Bill', lastname: 'Crane', phone: '1' }
  expect(addresses.formatToClientInfo(own)).toMatchObject({
    id: 1,
    first_name: 'Bill',
    last_name: 'Crane',
    phone: '1',
  })
  expect(addresses.formatToClientInfo({ ...own, use_account_details: '1' })).toMatchObject({
    first_name: 'Ann',
    last_name: 'Lee',
    phone: '01632',
  })
})

test('the server keeps the default address and gives it its id', async () => {
  logIn()
  replies['saveUserAddress.php'] = { success: true, address_id: 9 }
  addresses.addresses = [{ ...work, sort: -1 }]
  const added = { type: 'delivery', line1: '2 Towpath Row', is_default: 1 }
  addresses.addresses.push({ ...home, type: 'billing' })
  addresses.saveDeliveryAddress({ ...added, address_id: 2 })
  await vi.waitFor(() =>
    expect(kept()).toMatchObject([{ line1: '2 Towpath Row', address_id: 9, sort: -1 }, {}]),
  )
  expect(sent).toMatchObject([{ address_id: '2', line1: '2 Towpath Row', is_default: '1' }])
  // Logged out: only on this device, in the place of the primary address.
  addresses.saveDeliveryAddress({ type: 'delivery', line1: 'Elsewhere', is_default: 0 })
  expect([addresses.addresses.length, addresses.getPrimaryAddressString(), sent.length]).toEqual([
    2,
    'Elsewhere',
    1,
  ])
})

test('the list of the server replaces that of the device, unless the user has changed it or logged out', async () => {
  logIn()
  local.setItem('userAddresses', JSON.stringify([work]))
  replies['getUserAddresses.php'] = { success: true, user_addresses: [] }
  await addresses.load()
  expect(addresses.getPrimaryDeliveryAddress()).toEqual(work)
  replies['getUserAddresses.php'] = { success: true, user_addresses: [home] }
  await addresses.load()
  expect(kept()).toEqual([home])
  const loading = addresses.load()
  addresses.clearAddresses()
  await loading
  expect([addresses.addresses, local.getItem('userAddresses')]).toEqual([[], null])
})

test('an address that got no answer outlives the older one of the server, and goes there once more', async () => {
  logIn()
  const moved = { ...home, line1: '9 Towpath Row', is_default: 1 }
  replies['saveUserAddress.php'] = undefined
  replies['getUserAddresses.php'] = { success: true, user_addresses: [home] }
  addresses.saveDeliveryAddress(moved)
  await addresses.saved
  const start = async () => {
    addresses = new UserAddresses()
    // A login may load them again at once.
    await Promise.all([addresses.load(), addresses.load()])
    await addresses.saved
    return [addresses.getPrimaryDeliveryAddress()?.line1, sent.length]
  }
  expect(await start()).toEqual(['9 Towpath Row', 2])
  // The password was changed on another phone, say.
  replies['saveUserAddress.php'] = { success: false, error: 'invalid_auth' }
  expect(await start()).toEqual(['9 Towpath Row', 3])
  replies['saveUserAddress.php'] = { success: true, address_id: 1 }
  expect(await start()).toEqual(['9 Towpath Row', 4])
  // Changed on another phone.
  replies['getUserAddresses.php'] = { success: true, user_addresses: [work] }
  expect(await start()).toEqual([work.line1, 4])

  // It had arrived: only the answer was lost.
  replies['saveUserAddress.php'] = undefined
  addresses.saveDeliveryAddress(moved)
  await addresses.saved
  replies['getUserAddresses.php'] = { success: true, user_addresses: [work, moved] }
  expect(await start()).toEqual(['9 Towpath Row', 5])
})

test('an address that is corrected while it is saved outlives the answer to the first', async () => {
  logIn()
  addresses.saveDeliveryAddress({ ...home, is_default: 1 })
  const first = addresses.saved
  replies['saveUserAddress.php'] = undefined
  addresses.saveDeliveryAddress({ ...work, is_default: 1 })
  await Promise.all([first, addresses.saved])
  replies['getUserAddresses.php'] = { success: true, user_addresses: [home] }
  addresses = new UserAddresses()
  await addresses.load()
  expect(addresses.getPrimaryDeliveryAddress()?.line1).toBe(work.line1)
})

test('who has moved house on another phone orders to the new address after a break, for its fee', async () => {
  logIn()
  const forget = (calls.forgetDeliveryArea = vi.fn())
  const isAt = (line1: string) =>
    vi.waitFor(() => expect(userAddresses.getPrimaryDeliveryAddress()?.line1).toBe(line1))
  // A phone finds its connection some time after the start of the app, or after it has woken up.
  const connectLater = async (begin: () => unknown, list: unknown) => {
    replies['getUserAddresses.php'] = undefined
    const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    await begin()
    line.mockRestore()
    replies['getUserAddresses.php'] = list
    window.dispatchEvent(new Event('online'))
  }
  await connectLater(() => feature.restore?.(), { success: true, user_addresses: [home] })
  await isAt(home.line1)
  replies['getUserAddresses.php'] = { success: true, user_addresses: [work] }
  replies['getUserAccountDetails.php'] = { success: true, accountDetails: { user_phone: '01634' } }
  const comeBackAfter = async (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    window.dispatchEvent(new Event('visibilitychange'))
    await wait(0)
  }
  await comeBackAfter(1)
  await isAt(home.line1)
  await connectLater(() => comeBackAfter(5), replies['getUserAddresses.php'])
  await isAt(work.line1)
  await vi.waitFor(() => expect(forget).toHaveBeenCalledTimes(2))
  expect(local.getItem('account_phone')).toBe('01634')
  delete calls.forgetDeliveryArea
  vi.useRealTimers()
})

test('an address from another window, with an older code of the country and no place', () => {
  addresses.followOtherWindows()
  local.setItem('userAddresses', JSON.stringify([{ ...work, country_code: 'UK', lat: '0', lon: '0.00' }]))
  window.dispatchEvent(new StorageEvent('storage', { key: local.storageKey('userAddresses') }))
  expect(addresses.getPrimaryDeliveryAddress()).toMatchObject({ line1: '1 Mill Lane', country_code: 'GB' })
  expect(addresses.deliveryAddressHasLatLon()).toBe(false)
})

test.each([
  ['3 Lock Cottages', { line1: '3 Lock Cottages', city: '', country_code: '' }],
  ['3 Lock Cottages, Harrowby, GB', { city: 'Harrowby', state: '', country_code: 'GB' }],
  ['3 Lock Cottages, Harrowby, HS, GB, Earth', { state: 'HS', country_code: 'GB' }],
])('an older version has stored "%s"', async (text, expected) => {
  local.setItem('account_address', text)
  local.setItem('account_name', 'Ann Mary Lee')
  await addresses.load()
  expect(kept()).toMatchObject([
    { ...expected, use_account_details: 1, firstname: 'Ann', lastname: 'Mary Lee' },
  ])
})

test('a logout forgets the addresses of the checkout, too', () => {
  local.setItem('billingAddress', '{}')
  local.setItem('deliveryAddress', '{}')
  feature.calls?.clearUserAddresses?.()
  expect([local.getItem('billingAddress'), local.getItem('deliveryAddress')]).toEqual([null, null])
})
