import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { state } from '../../core/state.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { describeAction, type ActionRecord } from './pastActions.ts'

beforeEach(() => {
  localiseText.setCountry('GB')
  state.currency = { symbol: '&pound;', decimal_places: '2', decimal_separator: '.' }
})
afterEach(() => vi.unstubAllEnvs())

const order = {
  total_price: '20',
  delivery_price: 2.5,
  paypal_fee: 0.5,
  fees: [{ value: 1.25 }, { value: 2 }],
  discounts: [{ value: 3 }],
  redeem_info: { total_price: 14.5, discount: 5 },
  items: [],
}
const described = (record: Omit<ActionRecord, 'action_id'>) => describeAction({ action_id: 1, ...record })

test('an order shows its price, its state and when it was placed, and can be placed again', () => {
  // In this night the clocks of the phone skip that time, and those of the server don't.
  vi.stubEnv('TZ', 'Europe/London')
  const record = {
    action_type: 'takeaway',
    action_datetime: '2027-03-28 01:30:00',
    action_blob: JSON.stringify(order),
    order_status: 'refused',
    order_status_is_warning: true,
  }
  expect(described(record)).toEqual({
    kind: 'action_type_food_order',
    title: 'Takeaway Order - £18.25',
    date: '28/03/2027 01:30',
    status: 'Refused',
    isWarning: true,
    order,
    detailsTitle: 'Takeaway',
  })
  localiseText.setCountry('US')
  expect(described(record).date).toBe('03/28/2027 01:30')
})

test.each([
  [{ action_type: 'takeaway', action_blob: '{' }, 'Takeaway Order', 'Takeaway'],
  [{ action_type: 'takeaway', action_blob: '{"total_price":"free"}' }, 'Takeaway Order', 'Takeaway'],
  [
    { action_type: 'takeaway', action_blob: '{"total_price":6,"discounts":[{"value":"10"}]}' },
    'Takeaway Order - £0.00',
    'Takeaway',
  ],
  [{ action_type: 'shoporder' }, 'Shop Order', 'Shop Order'],
  [{ action_type: 'form', action_subtype: 'booking', tab_name: 'Suppers' }, 'Booking', 'Form'],
  [{ action_type: 'form', tab_name: '<b>Cakes' }, 'Form - <b>Cakes', 'Form'],
  [{ action_type: 'new' }, '', 'Shop Order'],
])('%j is called "%s", and its details "%s"', (record, title, detailsTitle) => {
  expect(described(record)).toMatchObject({ title, detailsTitle })
})
