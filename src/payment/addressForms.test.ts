import { beforeEach, expect, test, vi } from 'vitest'
import { userAddresses } from '../addresses/index.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { messageBox, type MessageBoxConfig } from '../screen/messageBox.ts'
import { openPages } from '../shell/page.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { addressForms } from './addressForms.ts'

/** As a checkout keeps it. */
const delivery = {
  name: 'Ann Lee',
  email: 'a@b.example',
  phone: '',
  address1: '3 Lock Cottages',
  address2: '',
  city: 'Harrowby',
  state: 'HS',
  country: 'GB',
  zip: '',
}
const places = {
  status: 'OK',
  results: [
    {
      formatted_address: 'Lock Lane, Little Harrowby HY3 4WR',
      address_components: [
        {
          long_name: 'Little Harrowby',
          short_name: 'Little Harrowby',
          types: ['postal_town', 'administrative_area_level_2'],
        },
        { long_name: 'Lock Lane', short_name: '', types: ['route'] },
      ],
    },
  ],
}

let answer: object
let question: MessageBoxConfig | undefined

beforeEach(async () => {
  await startTestApp([])
  userAddresses.clearAddresses()
  state.json_AboutInfo = { app_country_code: 'FR' }
  answer = { status: 'ZERO_RESULTS' }
  question = undefined
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(answer)))
  vi.spyOn(messageBox, 'show').mockImplementation((config) => (question = config) as never)
})

const control = (name: string) =>
  openPages().at(-1)?.el.querySelector<HTMLInputElement | HTMLSelectElement>(`[name="${name}"]`)
const type = (name: string, value: string) => Object.assign(control(name) ?? {}, { value })
const submit = () => openPages().at(-1)?.el.querySelector<HTMLElement>('.submitButton')?.click()
const kept = (key: string) => JSON.parse(local.getItem(key) ?? 'null') as unknown

test('an address that the service does not know is kept as typed once the user is sure', async () => {
  const successFn = vi.fn()
  await new addressForms.Address({ successFn }).init()
  expect(control('country')?.value).toBe('France')
  for (const [name, value] of Object.entries(delivery)) if (name !== 'country') type(name, value)
  submit()
  await vi.waitFor(() => expect(question?.title).toBe('Check your address'))
  question?.callback?.('cancel', '')
  expect([successFn.mock.calls.length, kept('deliveryAddress'), openPages().length]).toEqual([0, null, 1])
  question?.callback?.('continue', '')
  expect(kept('deliveryAddress')).toEqual({ ...delivery, country: 'FR' })
  expect([successFn.mock.calls.length, openPages().length]).toEqual([1, 0])
})

test('the bill goes where the order goes, unless the user says otherwise', async () => {
  local.setItem('deliveryAddress', JSON.stringify(delivery))
  await new addressForms.BillingAddress().init()
  expect([control('name')?.value, control('name')?.disabled]).toEqual(['Ann Lee', true])
  // What is missing can be typed.
  expect(control('zip')?.disabled).toBe(false)
  submit()
  await vi.waitFor(() => expect(kept('billingAddress')).toMatchObject(delivery))
  expect(question).toBeUndefined()

  answer = places
  await new addressForms.BillingAddress().init()
  control('use-shipping')?.click()
  expect(control('name')?.disabled).toBe(false)
  type('name', 'Bill Crane')
  submit()
  await vi.waitFor(() =>
    expect(kept('billingAddress')).toMatchObject({ name: 'Bill Crane', city: 'Little Harrowby' }),
  )
  // The service knows the street, but not the house, and no state apart from the town.
  expect(kept('billingAddress')).toMatchObject({ address1: '3 Lock Cottages', state: 'HS' })

  await new addressForms.BillingAddress().init()
  expect([control('name')?.value, control('name')?.disabled]).toEqual(['Bill Crane', false])
  control('use-shipping')?.click()
  expect([control('name')?.value, control('name')?.disabled]).toEqual(['Ann Lee', true])
})

test('who has no delivery address can type all of the billing address, whatever becomes of the tick', async () => {
  await new addressForms.BillingAddress().init()
  expect(control('country')?.disabled).toBe(false)
  for (const [name, value] of Object.entries(delivery)) if (name !== 'country') type(name, value)
  for (const _ of ['off', 'on']) {
    control('use-shipping')?.click()
    expect([control('name')?.value, control('name')?.disabled]).toEqual(['Ann Lee', false])
  }
  submit()
  await vi.waitFor(() => expect(kept('billingAddress')).toEqual({ ...delivery, country: 'FR' }))
  expect(question).toBeUndefined()
})
