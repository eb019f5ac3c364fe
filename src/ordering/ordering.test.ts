import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { alerts } from '../ui/alerts.ts'
import { defaultLocation } from './defaultLocation.ts'
import { feature } from './feature.ts'
import { feature as startData } from './startData.ts'
import { menuLocations } from './menu/menuLocations.ts'
import { menuData } from './menuData.ts'
import { cart } from './cart/cart.ts'
import { cartLines } from './cart/cartLines.ts'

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
  const pies = ['Sweet', '', null].map((subcategory, at) => item(20 + at, 'Pies', { subcategory }))
  const others = [{ id: 11, category: null }, ...pies, { id: 12, name: 1664, category: 2027 }]
  reply = { menuitems: [...menuitems, ...others] }
  await menuData.getJsonMenuInfo()
  expect(menuData.json_MenuCategory).toEqual([
    { category: 'Bread', cls: 'odd_row', subcategory: null },
    { category: 'Cakes', cls: 'even_row', subcategory: null },
    { category: '', cls: 'odd_row', subcategory: null },
    {
      category: 'Pies',
      cls: 'even_row',
      subcategory: [
        { subcategory: 'Sweet', cls: 'odd_row' },
        { subcategory: null, cls: 'even_row' },
      ],
    },
    { category: '2027', cls: 'odd_row', subcategory: null },
  ])
  expect(state.json_MenuInfo?.at(-1)).toMatchObject({ name: '1664', description: '' })
})

test('what a service leaves empty among the options costs no dish', async () => {
  const none = { options: [], jsonOptions: {} }
  const choices = [{ name: 'Ham' }]
  const documents = [
    { options: null, jsonOptions: [] },
    {
      options: [null, { label: 1664, items: [null, { name: 7 }] }],
      jsonOptions: {
        Extras: { choices: [null, ...choices], min: 2, max: 1 },
        Gone: null,
        Empty: { min: '1' },
      },
    },
  ]
  reply = { menuitems: documents.map((options, id) => item(id, 'Lunch', options)) }
  await menuData.getJsonMenuInfo()
  expect(state.json_MenuInfo).toMatchObject([
    none,
    {
      options: [{ label: '1664', items: [{ name: '7' }] }],
      // What has to be chosen can be.
      jsonOptions: { Extras: { choices, min: 1, max: 1 }, Empty: { choices: [], min: 0 } },
    },
  ])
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

const locations = [
  { location_id: '1', location_name: 'Mill Lane' },
  { location_id: '2', location_name: 'Harbour', paypal_enabled: 1 },
  { location_id: '3', location_name: 'Harbour' },
]

/** What an order, a question about the delivery and a payment by PayPal say of the location. */
const chosen = () =>
  ['_location', '_locationID', '_paypal_locationID'].map((key) => local.getItem(`takeaway${key}`))

function useMenu(more: object): void {
  const menu = { tab_id: '2', name: 'menu', label: 'Menu', tab_parent_id: '0' }
  state.json_Tab_buf = {
    tabs: [
      { ...menu, tab_id: '1' },
      { ...menu, ...more },
    ],
  }
}

test.each([
  ['nothing', {}, ['Mill Lane', '1', null]],
  ['a name', { _location: 'Harbour' }, ['Harbour', '2', '2']],
  ['one of two that have the same name', { _location: 'Harbour', _locationID: '3' }, ['Harbour', '3', null]],
  ['one that had another name', { _location: 'Port', _locationID: '2' }, ['Harbour', '2', '2']],
  [
    'a closed one',
    { _location: 'Port', _locationID: '4', _paypal_locationID: '4' },
    ['Mill Lane', '1', null],
  ],
])('a start that finds %s in the store has a location', (_, stored, expected) => {
  for (const [key, value] of Object.entries(stored)) local.setItem(`takeaway${key}`, value)
  useMenu({ locations })
  defaultLocation.checkDefaultLocation()
  expect(chosen()).toEqual(expected)
  useMenu({ locations: [] })
  defaultLocation.checkDefaultLocation()
  expect(chosen()).toEqual([null, null, null])
})

test('a start may ask for the location, whether or not the menu is on show', () => {
  useMenu({ locations, default_location: 'false' })
  const choose = (name: string) => {
    defaultLocation.checkDefaultLocation()
    const rows = [...document.querySelectorAll<HTMLElement>('[role=button]')]
    rows.findLast((one) => one.textContent.includes(name))?.click()
  }
  choose('Harbour')
  expect(chosen()).toEqual(['Harbour', '3', null])

  const field = menuLocations.getLocationSelector(locations, () => {})
  const changed = vi.fn()
  field.on('change', changed)
  local.setItem('takeaway_ownLocationID', '')
  choose('Mill Lane')
  expect(changed).toHaveBeenCalledWith(field, '1')
  expect([field.getValue(), ...chosen()]).toEqual(['1', 'Mill Lane', '1', null])

  // Dishes of the usual one are in the cart since nobody has answered.
  local.setItem('takeaway_ownLocationID', '')
  local.setItem('takeaway_OrderCreated', '[{"id":1}]')
  document.body.replaceChildren()
  choose('Harbour')
  expect(chosen()).toEqual(['Mill Lane', '1', null])
})

test('dishes of a location that has closed do not come back into the cart', () => {
  useMenu({ locations })
  state.json_MenuInfo = [0, 1, 4].map((location_id) => item(location_id + 1, 'Lunch', { location_id }))
  local.setItem('takeaway_locationID', '4')
  local.setItem('takeaway_OrderCreated', '[{"id":1},{"id":5}]')
  cart.lines = []
  feature.restore?.()
  expect(cart.lines.map(({ id }) => id)).toEqual([1])
})

test('no location gets an order for a dish of another one, also when its list changes while the app runs', () => {
  const told = vi.spyOn(alerts, 'alertSorry')
  state.json_MenuInfo = [0, 1].map((location_id) => item(location_id + 1, 'Lunch', { location_id }))
  cart.lines = []
  useMenu({ locations })
  menuLocations.getLocationSelector(locations, () => {})
  for (const id of [1, 2]) cartLines.addToCart(id, true)
  // Mill Lane closes.
  useMenu({ locations: locations.slice(1) })
  menuLocations.getLocationSelector(locations.slice(1), () => {})
  cartLines.addToCart(2)
  expect(cart.lines.map(({ id }) => id)).toEqual([1])
  expect(told).toHaveBeenCalledExactlyOnceWith('Harbour does not have this dish.')
})

test('an order for the location of one menu stays when another menu is opened, unless the user agrees', async () => {
  const [lane, harbour] = locations.map((one) => [one]) as [typeof locations, typeof locations]
  const menus = [lane, harbour].map((own, at) => ({ tab_id: String(at), name: 'menu', locations: own }))
  state.json_Tab_buf = { tabs: menus as never }
  state.json_MenuInfo = [1, 2].map((location_id) => item(location_id, 'Lunch', { location_id }))
  cart.lines = []
  const open = (own: typeof locations) => {
    menuLocations.getLocationSelector(own, () => {})
    menuLocations.comeOnShow(own)
  }
  open(lane)
  open(harbour)
  cartLines.addToCart(2)
  open(lane)
  expect([chosen()[0], cart.lines.map(({ id }) => id)]).toEqual(['Harbour', [2]])
  cart.lines = []
  for (const own of [lane, harbour]) menuLocations.getLocationSelector(own, () => {})
  feature.restore?.()
  expect([chosen()[0], cart.lines.map(({ id }) => id)]).toEqual(['Harbour', [2]])
  open(lane)
  await vi.waitFor(() => {
    const boxes = [...document.querySelectorAll('.x-messagebox')]
    const question = boxes.find(({ textContent }) => textContent.includes('Order will be cleared'))
    question!.querySelector<HTMLElement>('button:last-child')!.click()
  })
  expect([chosen()[0], cart.lines]).toEqual(['Mill Lane', []])
})

test('what the user has picked in one menu stays its location after a look at another menu', () => {
  const menus = [locations.slice(0, 2), locations.slice(2)]
  state.json_Tab_buf = { tabs: menus.map((own) => ({ name: 'menu', locations: own })) as never }
  cart.lines = []
  const [field] = menus.map((own) => menuLocations.getLocationSelector(own, () => {}))
  const open = (at: number) => menuLocations.comeOnShow(menus[at] ?? [])
  open(0)
  field?.fire('change', field, '2')
  cart.tableNumber = '12'
  open(1)
  expect([chosen()[1], cart.tableNumber]).toEqual(['3', null])
  open(0)
  expect([chosen()[1], field?.getValue()]).toEqual(['2', '2'])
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
