import { render } from 'lit-html'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { storedJson } from '../../core/storedJson.ts'
import { toast } from '../../ui/toast.ts'
import { cart } from '../cart/cart.ts'
import { cartRow } from '../cart/cartRow.ts'
import { lineNote } from '../cart/lineNote.ts'
import { orderDocument } from '../checkout/orderDocument.ts'
import { itemOptions } from '../menu/itemOptions.ts'
import type { CartItem, MenuItem } from '../types.ts'
import { followSpentCredit, loyaltyCredit } from './credit.ts'
import { orderHistory, type PastOrder } from './history.ts'

const pizza: MenuItem = {
  id: 1,
  name: 'Pizza',
  category: 'Hot',
  price: '8.00',
  options: [
    {
      label: 'Size',
      items: [
        { name: 'Small', price: 0 },
        { name: 'Large', price: '2' },
      ],
    },
  ],
  jsonOptions: {
    Extras: {
      cost: 'variable',
      choices: [
        { name: 'Ham ', price: '1.20' },
        { name: 'Fish &amp; chips', price: '0.80' },
      ],
    },
    Dips: {
      cost: 'fixed',
      fixedValue: '0.50',
      choices: [
        { name: 'A&iuml;oli', price: '' },
        { name: 'Chef&amp;#039;s dip', price: '1' },
      ],
    },
    'Step 1: Sauces (2)': {
      cost: 'variable',
      choices: [
        { name: 'Yes, please', price: '0.30' },
        { name: 'Yes', price: '0.20' },
        { name: 'Yes', price: '4' },
        { name: '(2) eggs', price: '0.60' },
      ],
    },
  },
}
const soup: MenuItem = { id: 2, name: 'Soup', category: 'Hot', price: '4.50' }

const line = (note: string, more: Partial<CartItem> = {}) => ({
  id: '1',
  name: 'Pizza',
  ordered_price: '7.00',
  note,
  ...more,
})

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  vi.useFakeTimers()
  Object.assign(Element.prototype, { animate: undefined })
  // The menu of the last start is used while there is no connection.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  state.currency = { decimal_places: '2' }
  state.json_MenuInfo = [pizza, soup]
  // Staff order without an account.
  state.json_AboutInfo = { takeaway_mode: '1' }
  cart.lines = []
})

async function order(past: PastOrder): Promise<string> {
  await orderHistory.loadOrder(past)
  vi.runAllTimers()
  return document.querySelector('.x-messagebox')?.textContent ?? ''
}

test.each([
  ['', '8.00'],
  ['(1)Size: Large; no onions', '10.00'],
  ['(1)Size: Small <br>(2)Extras: Ham', '9.20'],
  ['(1)Extras: Fish &amp; chips, Ham', '10.00'],
  ['(1)Dips: A&amp;iuml;oli', '8.50'],
  ["(1)Dips: Aïoli, Chef's dip", '8.50'],
  // Names hold signs that part a note, and two may be the same.
  ['(1)Step 1: Sauces (2): Yes, please, Yes <br>(2)Extras: Ham', '9.70'],
  ['(1)Step 1: Sauces (2): (2) eggs <br>(2)Extras: Ham', '9.80'],
  ['(1)Step 1: Sauces (2): Yes, Yes', '12.20'],
  // Nothing was chosen in the end.
  ['(1)Size: ', '8.00'],
])('a past line with the options "%s" costs %s today', async (note, price) => {
  await order({ items: [line(note)] })
  expect(cart.lines.map(({ ordered_price }) => ordered_price)).toEqual([price])
  // What was ordered again can be ordered once more.
  await order({ items: cart.lines })
  expect(cart.lines.map(({ ordered_price }) => ordered_price)).toEqual([price])
})

test('of two lists of one name each has its own prices', async () => {
  const sides = (...prices: number[]) => ({
    label: 'Choose a side',
    items: ['Chips', 'Salad'].map((name, at) => ({ name, price: prices[at] ?? 0 })),
  })
  state.json_MenuInfo = [{ ...pizza, options: [sides(0, 0), sides(2, 3)] }]
  await order({ items: [line('(1)Choose a side: Chips (2)Choose a side: Salad')] })
  expect(cart.lines.map(({ ordered_price }) => ordered_price)).toEqual(['11.00'])
})

const extras = { Extras: [{ index: 0, data: { name: 'Ham ', price: '1.20' } }] }
const size = [{ name: 'Size', price: '2', content: 'Large' }]

describe.each<[string, MenuItem, Partial<CartItem>, string]>([
  ['without options', soup, {}, ''],
  ['with option groups alone', pizza, { arraySelectedGroupOptions: extras }, '(1) Extras: Ham'],
  [
    'with a size and groups',
    pizza,
    { arraySelectedOptions: size, arraySelectedGroupOptions: extras },
    '(1) Size: Large\n(2) Extras: Ham',
  ],
])('a dish %s', (_, dish, chosen, options) => {
  test.each([
    '',
    'no onions',
    '(no ice)',
    'no nuts (allergy)',
    '(2) forks, please',
    '(1) allergy: nuts',
    'hot; (very) thin',
    '; cut in 4',
    '3 < 4 & <br>',
  ])('keeps the note "%s" in the cart, for the kitchen and when it is ordered again', async (words) => {
    const price = itemOptions.unitPrice({ ...dish, ...chosen })
    const ordered = { ...dish, ...chosen, ordered_price: price }
    cart.lines = [{ ...ordered, note: lineNote.join('', words) }]
    const shown = () => {
      const [line] = cart.lines as [CartItem]
      const row = document.createElement('div')
      render(cartRow(line, 1), row)
      const text = (selector: string) => row.querySelector(selector)?.textContent ?? ''
      return [text('.cart_item_options'), text('#itemnote-1'), line.ordered_price]
    }
    const sent = () => {
      const { items } = JSON.parse(String(orderDocument.createOrderInfo())) as { items: CartItem[] }
      return items
    }
    const expected = [options, words && `Note: ${words}`, price]
    expect(shown()).toEqual(expected)
    for (let again = 0; again < 2; again++) {
      const items = sent()
      expect(items[0]?.note).toContain(words)
      expect(await order({ items })).toBe('')
      expect(shown()).toEqual(expected)
    }
  })
})

test('whatever reads a note follows a patch of how it is split', () => {
  vi.spyOn(lineNote, 'splitManualNotesAndOptions').mockReturnValue({
    optionsNotes: '(1) Size: Large',
    manualNotes: 'hot &amp; thin',
  })
  expect(lineNote.parseNotes('')).toMatchObject({
    selectedOptions: [{ groupName: 'Size', options: ['Large'] }],
    manualNotes: 'hot &amp; thin',
  })
  expect([lineNote.optionsPart(''), lineNote.ownWords('')]).toEqual(['(1) Size: Large', 'hot & thin'])
})

test('an order comes back with its note, without the table it was for', async () => {
  const added = vi.spyOn(toast, 'af_notify')
  const message = await order({
    items: [
      { id: 'shipping', note: '' },
      line('(1)Size: Large; no onions'),
      { id: 2, name: 'Soup', note: null as never },
    ],
    note: 'By the window\r\n TABLE SERVICE: 12 ',
  })
  expect(message).toBe('')
  expect(cart.note).toBe('By the window')
  expect(storedJson('takeaway_OrderCreated')).toMatchObject([
    { id: 1, note: '(1) Size: Large<br>; no onions' },
    { id: 2, note: '', ordered_price: '4.50' },
  ])
  expect(added).toHaveBeenCalledWith({ text: 'Added To Order' })
})

test('a past dish has its choices in the order of the menu, also when a group wants another number today', async () => {
  const choices = ['Ham', 'Egg'].map((name) => ({ name, price: '1' }))
  const jsonOptions = { Extras: { cost: 'variable', min: 1, max: 1, choices } }
  state.json_MenuInfo = [{ ...soup, jsonOptions }]
  await order({ items: [line('(1)Extras: Egg, Ham', { id: 2 }), line('hot', { id: 2 })] })
  expect(cart.lines.map(({ note, ordered_price }) => [note, ordered_price])).toEqual([
    ['(1) Extras: Ham, Egg<br>; ', '6.50'],
    ['; hot', '4.50'],
  ])
})

test('what was free costs what it costs today', async () => {
  await order({ items: [line('', { ordered_price: '' })] })
  expect(cart.lines.map(({ ordered_price }) => ordered_price)).toEqual(['8.00'])
})

test.each([
  [1, 'Warning 1 Item is no longer available with the options selected. This item is: - Gone 1'],
  [
    2,
    'Warning 2 Items are no longer available with the options selected. These items are: - Gone 1 - Gone 2',
  ],
  [5, 'These items include: - Gone 1 - Gone 2 - Gone 3 Please check menu for replacement.'],
])('%s missing dishes are named, and the others ordered', async (count, text) => {
  const gone = Array.from({ length: count }, (_, at) => ({ id: 90 + at, name: `Gone ${at + 1}`, note: '' }))
  const message = await order({ items: [...gone, line('')] })
  expect(message.replace(/\s+/g, ' ')).toContain(text)
  expect(cart.lines).toHaveLength(1)
})

test('the cart stays when nothing of a past order is left', async () => {
  cart.lines = [{ id: 2 } as CartItem]
  expect(await order({ items: [line('(1)Extras: Pineapple')] })).toContain('no longer available')
  expect(cart.lines).toEqual([{ id: 2 }])
})

test('a dish that needs a choice today does not come back without one', async () => {
  const sizes = { cost: 'variable', min: '1', choices: [{ name: 'Large', price: '10' }] }
  state.json_MenuInfo = [
    { ...pizza, price: '0.00', jsonOptions: { ...pizza.jsonOptions, Sizes: sizes } },
    soup,
  ]
  const past = ['', '(1)Extras: Ham', '(1)Sizes: Large'].map((options) => line(options))
  expect(await order({ items: past })).toContain('2 Items are no longer available')
  expect(cart.lines.map(({ ordered_price }) => ordered_price)).toEqual(['10.00'])
  // Another number than today's is no reason.
  Object.assign(sizes, { min: '2' })
  expect(await order({ items: past })).toContain('2 Items are no longer available')
  const sizeList = { label: 'Size', items: sizes.choices }
  state.json_MenuInfo = [{ ...soup, price: '', options: [sizeList] }]
  for (const ordered_price of ['0.00', null as never]) {
    expect(await order({ items: [line('', { id: 2, ordered_price })] })).toContain('no longer available')
  }
})

test('an order for another location is one again, without what that has no more', async () => {
  const locations = ['Mill Lane', 'Harbour'].map((location_name, at) => ({
    location_id: at + 1,
    location_name,
  }))
  state.json_Tab_buf = { tabs: [{ tab_id: '1', name: 'menu', label: 'Menu', tab_parent_id: '0', locations }] }
  state.json_MenuInfo = [pizza, { ...soup, location_id: '2' }, { ...soup, id: 3, location_id: '1' }]
  local.setItem('takeaway_locationID', 1)
  const again = (...ids: number[]) => order({ items: ids.map((id) => ({ id, note: '' })) })
  Object.assign(cart, { tableNumber: '12', deliveryArea: { deliveryCost: 3 } })
  expect(await again(1)).toBe('')
  expect(cart).toMatchObject({ tableNumber: '12', deliveryArea: { deliveryCost: 3 } })
  expect(await again(1, 2)).toBe('')
  // Table and fee were those of the other one.
  expect(cart).toMatchObject({ tableNumber: null, deliveryArea: null })
  expect(['', 'ID'].map((key) => local.getItem(`takeaway_location${key}`))).toEqual(['Harbour', '2'])
  expect(await again(1, 2, 3)).toContain('1 Item is no longer available')
  expect(cart.lines.map(({ id }) => id)).toEqual([1, 2])
})

test('the device keeps the last 21 orders', () => {
  local.setItem('prev_orders', '{')
  for (let number = 1; number <= 23; number++) {
    cart.note = `Order ${number}`
    orderHistory.saveOrderInLocal()
  }
  const kept = storedJson('prev_orders') as { date: string; note: string }[]
  expect(kept).toHaveLength(21)
  expect(kept[0]?.note).toBe('Order 3')
  expect(kept.at(-1)?.date).toMatch(/^[A-Z][a-z]{2} [A-Z][a-z]{2} \d\d \d{4}$/)
})

test('credit that another window has spent leaves the order of this one', () => {
  followSpentCredit()
  state.redeem_discount_value = 3.5
  const key = local.storageKey('takeaway_loyaltyTotalx100')
  localStorage.setItem(key, '40')
  window.dispatchEvent(new StorageEvent('storage', { key }))
  expect(state.redeem_discount_value).toBe(0.4)
})

test('the credit changes only when a new balance is expected, and pays for an order when asked to', () => {
  state.addToLoyalty = false
  loyaltyCredit.account_setLoyalty(9)
  expect(loyaltyCredit.account_getLoyalty()).toBe(0)
  // An order has left nothing: 0 counts as expected.
  state.addToLoyalty = 0
  loyaltyCredit.account_setLoyalty('3.456')
  expect(loyaltyCredit.takeaway_loyaltyTotal).toBe(3.46)
  expect(local.getItem('takeaway_loyaltyTotalx100')).toBe('345.6')
  expect(state.addToLoyalty).toBe(false)

  loyaltyCredit.redeemLoyalty('yes')
  expect(state.redeem_discount_value).toBe(3.46)
  loyaltyCredit.redeemLoyalty('no')
  expect(state.redeem_discount_value).toBe(0)

  loyaltyCredit.redeemLoyalty('yes')
  // A logout reports a balance of 0: the next customer must not spend the credit.
  state.addToLoyalty = 0
  loyaltyCredit.account_setLoyalty(0)
  expect(state.redeem_discount_value).toBe(0)
})
