import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { SelectField } from '../screen/fields.ts'
import { defaultLocation } from './defaultLocation.ts'
import { feature } from './feature.ts'
import { feature as startData } from './startData.ts'
import { menuData } from './menuData.ts'
import { cart } from './cart/cart.ts'

let reply: unknown

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  // Movements end at once.
  Object.assign(Element.prototype, { animate: undefined })
  settings.appcode = 'cafe'
  Object.assign(state, {
    json_AppearanceInfo: { CDN_ROOT_URL: 'https://cdn.example' },
    menu_is_in_app: 1,
    json_MenuInfo: undefined,
    currency: { decimal_places: '2' },
    sub_menu_panel: {},
  })
  Object.assign(menuData, { json_MenuCategory: undefined, json_LoyaltyInfo: undefined })
  vi.stubGlobal('fetch', () =>
    reply === undefined
      ? Promise.reject(new TypeError())
      : Promise.resolve(new Response(typeof reply === 'string' ? reply : JSON.stringify(reply))),
  )
})

const item = (id: number, category: string, more: object = {}) => ({
  id,
  name: `Dish ${id}`,
  category,
  price: '4.5',
  image: '',
  ...more,
})

test('the menu arrives ready to be shown, and stays for a start without a connection', async () => {
  const credited = (calls.account_setLoyalty = vi.fn())
  const images = ['', 'soup.jpg', 'https://elsewhere.example/pie.jpg']
  const menuitems = images.map((image, id) => item(id, 'Lunch', { image }))
  reply = { menuitems, clientdetails: { loyalty_available: '3.5' } }
  await menuData.getJsonMenuInfo()
  expect(state.json_MenuInfo?.map(({ image }) => image)).toEqual([
    'null',
    'https://cdn.example/apps/cafe/images/75/soup.jpg',
    'https://elsewhere.example/pie.jpg',
  ])
  expect(state.json_MenuInfo?.[0]?.price).toBe('4.50')
  expect(menuData.json_MenuCategory).toBeUndefined()
  expect(credited).toHaveBeenCalledWith(3.5)

  reply = { menuitems: ['1,250.00', 'POA', null, 0].map((price, id) => item(id, 'Lunch', { price })) }
  await menuData.getJsonMenuInfo()
  expect(state.json_MenuInfo?.map(({ price }) => price)).toEqual(['1250.00', 'POA', '', '0.00'])

  reply = { menuitems }
  await menuData.getJsonMenuInfo()
  const menu = state.json_MenuInfo
  reply = { error: 'No menu' }
  await menuData.getJsonMenuInfo()
  expect(state.json_MenuInfo).toBe(menu)

  for (reply of [undefined, '', '{"menuitems":']) {
    state.json_MenuInfo = undefined
    await menuData.getJsonMenuInfo()
    expect(state.json_MenuInfo).toMatchObject([{ image: 'null', price: '4.50' }, {}, {}])
  }
})

test('a menu of more than ten items gets categories, one of them for dishes without any', async () => {
  const menuitems = Array.from({ length: 11 }, (_, id) => item(id, id % 2 ? 'Cakes' : 'Bread'))
  reply = { menuitems: [...menuitems, { id: 11, category: null }, { id: 12, name: 1664, category: 2027 }] }
  await menuData.getJsonMenuInfo()
  expect(menuData.json_MenuCategory).toEqual([
    { category: 'Bread', cls: 'odd_row', subcategory: null },
    { category: 'Cakes', cls: 'even_row', subcategory: null },
    { category: '', cls: 'odd_row', subcategory: null },
    { category: '2027', cls: 'even_row', subcategory: null },
  ])
  expect(state.json_MenuInfo?.at(-1)).toMatchObject({ name: '1664', description: '' })
})

test('categories are those of the chosen location, and always the first', () => {
  local.setItem('takeaway_locationID', '2')
  const panel = {} as never
  state.sub_menu_panel = { Soup: panel, Hidden: panel, Tea: panel }
  const items = [
    item(1, 'Soup', { location_id: '3', subcategory: 'Hot' }),
    item(2, 'Soup', { location_id: '3', subcategory: 'Cold' }),
    item(3, 'Soup', { subcategory: 'Hot' }),
    item(4, 'Hidden', { location_id: '3' }),
    item(5, 'Tea', { location_id: 2 }),
    item(6, 'Cake', { location_id: 0 }),
  ]
  const expected = [
    {
      category: 'Soup',
      cls: 'odd_row',
      subcategory: [
        { subcategory: 'Hot', cls: 'odd_row' },
        { subcategory: 'Cold', cls: 'even_row' },
      ],
    },
    { category: 'Tea', cls: 'even_row', subcategory: null },
    { category: 'Cake', cls: 'odd_row', subcategory: null },
  ]
  expect(menuData.categoriesOf(true, items)).toEqual(expected)
  expect(state.sub_menu_panel).toEqual({ Soup: panel, Hidden: panel, Tea: panel })
  menuData.categoriesOf(false, items)
  expect(state.sub_menu_panel).toEqual({ Soup: panel })
  expect(menuData.categoriesOf(false, [])).toEqual([])
})

test('the start waits for the menu and its loyalty terms', async () => {
  reply = [{ loyalty_percent: '5' }]
  await menuData.getJsonLoyaltyInfo()
  expect(startData.missing?.()).toBe('loading menu')
  state.json_MenuInfo = []
  expect(startData.missing?.()).toBeUndefined()
  for (reply of [undefined, '', '[{']) {
    menuData.json_LoyaltyInfo = undefined
    await menuData.getJsonLoyaltyInfo()
    expect(menuData.json_LoyaltyInfo).toEqual([{ loyalty_percent: '5' }])
  }
})

test('a menu with locations always has a chosen one', () => {
  const locations = [
    { location_id: '1', location_name: 'Mill Lane' },
    { location_id: '2', location_name: 'Harbour' },
  ]
  const menu = { tab_id: '1', name: 'menu', label: 'Menu', tab_parent_id: '0' }
  const check = (tab: object, stored?: string) => {
    state.json_Tab_buf = { tabs: [{ ...menu, ...tab }] }
    if (stored) local.setItem('takeaway_location', stored)
    defaultLocation.checkDefaultLocation()
    return local.getItem('takeaway_location')
  }
  expect(check({ locations })).toBe('Mill Lane')
  expect(check({ locations }, 'Harbour')).toBe('Harbour')
  for (const key of ['takeaway_locationID', 'takeaway_paypal_locationID']) local.setItem(key, '3')
  expect(check({ locations }, 'Closed long ago')).toBe('Mill Lane')
  expect(local.getItem('takeaway_locationID')).toBe('1')
  expect(local.getItem('takeaway_paypal_locationID')).toBeNull()
  for (const key of ['takeaway_locationID', 'takeaway_paypal_locationID']) local.setItem(key, '2')
  expect(check({ locations: [] })).toBeNull()
  expect(local.getItem('takeaway_locationID')).toBeNull()
  expect(local.getItem('takeaway_paypal_locationID')).toBeNull()
  expect(document.body.textContent).toBe('')

  const field = new SelectField({
    name: 'location',
    options: locations.map((one) => ({ value: one.location_id, text: one.location_name })),
  })
  const changed = vi.fn()
  field.on('change', changed)
  defaultLocation.locationSelectors = [field]
  expect(check({ locations, default_location: 'false' })).toBe('Mill Lane')
  const row = [...document.querySelectorAll<HTMLElement>('[role=button]')].find((one) =>
    one.textContent.includes('Harbour'),
  )
  row?.click()
  expect(local.getItem('takeaway_location')).toBe('Harbour')
  expect(changed).toHaveBeenCalledWith(field, '2')
  expect(field.getValue()).toBe('2')

  // Without a menu on show nobody else keeps the id.
  defaultLocation.locationSelectors = []
  check({ locations, default_location: 'false' }, 'Closed long ago')
  const rows = [...document.querySelectorAll<HTMLElement>('[role=button]')]
  rows.findLast((one) => one.textContent.includes('Harbour'))?.click()
  expect(local.getItem('takeaway_locationID')).toBe('2')
})

test.each([
  ['[{"id":"1"},null,{"id":"2","note":"no nuts"},{"id":"9"},{"note":""}]', ['1', '2 no nuts']],
  ['{', []],
  ['null', []],
  ['7', []],
])('the cart comes back from %s', (stored, lines) => {
  state.json_Tab_buf = { tabs: [] }
  cart.lines = []
  state.json_MenuInfo = [item(1, 'Lunch'), item(2, 'Lunch')]
  local.setItem('takeaway_OrderCreated', stored)
  feature.restore?.()
  expect(cart.lines.map(({ id, note }) => `${id} ${note}`.trim())).toEqual(lines)
})
