import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../../core/local.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { SelectField } from '../../screen/index.ts'
import { cart } from '../cart/cart.ts'
import type { CartItem, Choice, MenuItem, OptionGroup } from '../types.ts'
import { itemOptions } from './itemOptions.ts'
import { menuItems } from './menuItems.ts'
import { menuLocations } from './menuLocations.ts'

const item = (more: Partial<MenuItem>): MenuItem => ({
  id: 1,
  name: 'Pizza',
  category: 'Hot',
  price: '5.00',
  ...more,
})
const chosen = (...choices: Choice[]) => choices.map((data, index) => ({ index, data }))

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  vi.useFakeTimers()
  Object.assign(Element.prototype, { animate: undefined })
  state.currency = { decimal_places: '2' }
  state.json_AboutInfo = {}
  cart.lines = []
})

test('a dish costs what it costs with its options; a fixed group counts once', () => {
  const extras: OptionGroup = { choices: [], cost: 'variable' }
  const sides: OptionGroup = { choices: [], cost: 'fixed', fixedValue: '1.50' }
  const [ham, olives] = [
    { name: 'Ham', price: '1.00' },
    { name: 'Olives', price: '0.25' },
  ]
  const price = (more: object) =>
    itemOptions.unitPrice({ ...item({ jsonOptions: { Extras: extras, Sides: sides } }), ...more })
  const size = [{ name: 'Size', price: '0.5', content: 'Large' }]
  expect(price({})).toBe('5.00')
  expect(price({ price: '1,005.00', arraySelectedOptions: size })).toBe('1005.50')
  const both = { Extras: chosen(ham, olives) }
  expect(price({ arraySelectedOptions: size, arraySelectedGroupOptions: both })).toBe('6.75')
  expect(price({ arraySelectedGroupOptions: { Sides: chosen(ham) } })).toBe('6.50')
  expect(price({ arraySelectedGroupOptions: { Sides: chosen(ham, olives) } })).toBe('6.50')
  expect(price({ arraySelectedGroupOptions: { Extras: chosen({ name: 'Basil', price: '' }) } })).toBe('5.00')
})

test('nobody gets a dish for nothing whose price is that of a choice', () => {
  const list = (label: string, ...all: string[]) => ({
    label,
    items: all.map((price) => ({ name: price, price })),
  })
  const options = [list('Size', '2.50', '3.00'), list('Milk', '0', '0.40')]
  const group = (cost: string, fixedValue: string) => ({
    cost,
    fixedValue,
    choices: [{ name: 'Oat', price: '' }],
  })
  const jsonOptions = { Bases: group('fixed', '4'), Extras: group('variable', '4') }
  const asked = (price: string, chosen: number) =>
    itemOptions.pricingOptions({ price, options, jsonOptions }, chosen)
  expect([asked('', 0), asked('', 2.5), asked('0.00', 0)]).toEqual([['Size', 'Bases'], [], []])
})

test.each([
  [{ min: '2', max: '3' }, '2 Required, Select up to 3', [2, 3]],
  [{ min: 0, max: 1 }, 'Select one option', [0, 1]],
  [{ min: '1' }, 'Required', [1, 2, 3, 4]],
  [{ min: 'some', max: '' }, '', [0, 1, 2, 3, 4]],
])('an option group with %j says so and keeps to it', (limits, label, accepted) => {
  const group: OptionGroup = { choices: [], cost: '', ...limits }
  expect(itemOptions.restriction(group)).toBe(label)
  expect([0, 1, 2, 3, 4].filter((count) => itemOptions.accepts(group, count))).toEqual(accepted)
})

test('a description does not repeat the name, however often it is shown', () => {
  const described = (description: string) => menuItems.description(item({ description }))
  expect(described('Pizza - Pizza as in Naples')).toBe('Pizza as in Naples')
  expect(described('Pizza with ham')).toBe(' with ham')
  expect(described('Our pizza')).toBe('Our pizza')
  expect(described('Pizzas of the day')).toBe('Pizzas of the day')
})

test('pictures are small in lists and larger on the page of a dish, also after a start without a connection', () => {
  settings.appcode = 'cafe'
  state.json_AppearanceInfo = { CDN_ROOT_URL: 'https://cdn.example' }
  const picture = (image: string) => menuItems.picture(item({ image }), 200)
  expect(picture('soup.jpg')).toBe('https://cdn.example/apps/cafe/images/200/soup.jpg')
  expect(picture('https://cdn.example/apps/cafe/images/75/soup.jpg')).toBe(picture('soup.jpg'))
  expect(picture('https://elsewhere.example/images/75/pie.jpg')).toContain('/75/')
  expect(picture('null')).toBeUndefined()
})

test('a location has its own dishes and those for all', () => {
  state.json_MenuInfo = ['0', 0, '1', 2, undefined, ''].map((location_id, id) => item({ id, location_id }))
  const ids = (location?: string) => menuItems.inside({ category: 'Hot' }, location).map(({ id }) => id)
  expect(ids('1')).toEqual([0, 1, 2, 4, 5])
  expect(ids('2')).toEqual([0, 1, 3, 4, 5])
  expect(ids()).toHaveLength(6)
})

const locations = [
  { location_id: '1', location_name: 'Mill Lane' },
  { location_id: '2', location_name: 'Harbour', paypal_enabled: '1' },
]

function chooseLocation(field: SelectField, id: string): void {
  field.setValue(id)
  field.fire('change', field, id)
}

function answer(text: string): void {
  vi.runAllTimers()
  const buttons = [...document.querySelectorAll('button')]
  buttons.findLast((one) => one.textContent.trim().toUpperCase() === text.toUpperCase())?.click()
}

test.each([
  [null, undefined, '1'],
  ['Harbour', undefined, '2'],
  ['Mill Lane', '2', '2'],
  ['Harbour', '1', '2'],
])('with %s chosen before and %s set by the owner, the menu is that of %s', (name, byOwner, expected) => {
  if (name) local.setItem('takeaway_location', name)
  state.json_AboutInfo = { default_location: byOwner }
  expect(menuLocations.getLocationSelector(locations, () => {}).getValue()).toBe(expected)
  expect(local.getItem('takeaway_locationID')).toBe(expected)
  expect(local.getItem('takeaway_paypal_locationID')).toBe(expected === '2' ? '2' : null)
})

test('with dishes in the cart, also of an earlier run, the menu stays that of their location', () => {
  local.setItem('takeaway_location', 'Mill Lane')
  local.setItem('takeaway_OrderCreated', '[{"id":1}]')
  state.json_AboutInfo = { default_location: '2' }
  expect(menuLocations.getLocationSelector(locations, () => {}).getValue()).toBe('1')
  expect(local.getItem('takeaway_location')).toBe('Mill Lane')
})

test('another location clears the cart for good, but only if the user agrees', () => {
  local.setItem('takeaway_location', 'Mill Lane')
  const showMenu = vi.fn()
  const field = menuLocations.getLocationSelector(locations, showMenu)
  cart.lines = [{ id: 1 } as CartItem]
  cart.tableNumber = '12'
  local.setItem('takeaway_OrderCreated', '[{"id":1}]')

  chooseLocation(field, '2')
  answer('Cancel')
  expect(field.getValue()).toBe('1')
  expect(local.getItem('takeaway_locationID')).toBe('1')
  expect(cart.lines).toHaveLength(1)
  expect(showMenu).not.toHaveBeenCalled()

  chooseLocation(field, '2')
  answer('OK')
  expect(local.getItem('takeaway_location')).toBe('Harbour')
  expect(cart.lines).toHaveLength(0)
  expect(cart.tableNumber).toBeNull()
  expect(local.getItem('takeaway_OrderCreated')).toBeNull()
  expect(showMenu).toHaveBeenCalledOnce()

  chooseLocation(field, '1')
  expect(showMenu).toHaveBeenCalledTimes(2)
  // What the user has chosen stays at the next start, whichever the owner prefers.
  state.json_AboutInfo = { default_location: '2' }
  expect(menuLocations.getLocationSelector(locations, showMenu).getValue()).toBe('1')
})
