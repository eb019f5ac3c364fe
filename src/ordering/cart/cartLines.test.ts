import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { storedJson } from '../../core/storedJson.ts'
import type { CartItem, MenuItem, SelectedChoice } from '../types.ts'
import { cart } from './cart.ts'
import { cartLines } from './cartLines.ts'
import { lineIdentity } from './lineIdentity.ts'
import { lineNote } from './lineNote.ts'

const pizza: MenuItem = { id: 1, name: 'Pizza', category: 'Hot', price: '8.00' }
const soup: MenuItem = { id: 2, name: 'Soup', category: 'Hot', price: '4.50' }

const extras = (...chosen: [index: number, name: string][]): Record<string, SelectedChoice[]> => ({
  Extras: chosen.map(([index, name]) => ({ index, data: { name, price: '1.00' } })),
})

function add(item: MenuItem, more: Partial<CartItem> = {}): void {
  cartLines.addToCart(item.id, true, { ordered_price: item.price, ...more })
}

/** What the customer sees: name, note and number of each row. */
function rows(): string[] {
  return cartLines
    .getItemsWithQuantities(cart.lines)
    .map(({ name, note, quantity }) => [name, note, quantity].filter(Boolean).join(' '))
}

/** Answers the question that is open. */
function answer(text: string, button: string): void {
  const input = document.querySelector<HTMLTextAreaElement>('.x-messagebox-input')
  if (input) input.value = text
  const buttons = [...document.querySelectorAll('button')]
  buttons.findLast((one) => one.textContent.trim() === button)?.click()
}

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  vi.useFakeTimers()
  Object.assign(Element.prototype, { animate: undefined })
  state.json_MenuInfo = [pizza, soup]
  cart.viewedItem.ordered_price = 0
  cart.lines = []
})

test('equal dishes stand together, in whatever order their extras were chosen', () => {
  add(pizza, { arraySelectedGroupOptions: extras([0, 'Ham'], [1, 'Cheese']) })
  add(soup)
  add(pizza, { arraySelectedGroupOptions: extras([1, 'Cheese'], [0, 'Ham']) })
  add(pizza, { arraySelectedGroupOptions: extras([0, 'Ham']) })
  add(pizza)
  // A size was chosen and taken back.
  add(pizza, { arraySelectedOptions: [{ name: 'Size', price: '0', content: '' }] })
  expect(cart.lines.map(({ id }) => id)).toEqual([1, 1, 2, 1, 1, 1])
  expect(rows()).toEqual(['Pizza 2', 'Soup 1', 'Pizza 1', 'Pizza 2'])
  expect(storedJson('takeaway_OrderCreated')).toHaveLength(6)
  expect(state.json_MenuInfo).toEqual([pizza, soup])
})

test('a cart outlives the app also where the lists of a directory have filled the store', () => {
  local.keep('directory', '[]')
  const store = localStorage.setItem.bind(localStorage)
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (localStorage.getItem(local.storageKey('directory'))) throw new Error('Full')
    store(key, text)
  })
  add(soup)
  full.mockRestore()
  expect(localStorage.getItem(local.storageKey('takeaway_OrderCreated'))).toContain('Soup')
})

test('a choice with brackets or semicolons in its name makes a dish of its own', () => {
  const sized = (content: string) => ({
    arraySelectedOptions: [{ name: 'Size (cm)', price: '0', content }],
  })
  for (const size of ['20; thin', '20; thick', '20; thin']) add(pizza, sized(size))
  expect(rows()).toEqual(['Pizza 2', 'Pizza 1'])
})

test('a reordered dish is the same as one from the menu', () => {
  add(pizza, { note: '(1) Extras: Cheese, Ham<br>; no onions' })
  add(pizza, { arraySelectedGroupOptions: extras([0, 'Ham'], [1, 'Cheese']) })
  expect(cart.lines.map(({ note }) => note)).toEqual(['no onions', '(1) Extras: Cheese, Ham<br>; no onions'])
  expect(rows()).toHaveLength(1)
})

test('what was chosen for the dish on show is added, for others the menu counts', () => {
  const chosen = { ...pizza, ordered_price: '9.20', arraySelectedOptions: [], note: '' }
  localStorage.setItem(`app_trelvosk_strTakeAwayItemViewedJSON`, JSON.stringify(chosen))
  Object.assign(cart.viewedItem, { id: 1, ordered_price: '9.20' })
  for (const id of ['1', 2, 99]) cartLines.addToCart(id, true)
  expect(cart.lines.map((line) => [line.name, line.ordered_price])).toEqual([
    ['Pizza', '9.20'],
    ['Soup', '4.50'],
  ])
})

test('units are removed one by one or many at once', () => {
  for (let count = 0; count < 4; count++) add(soup)
  add(pizza)
  const [line] = cart.lines as [CartItem]
  cartLines.removeFromCart(line)
  expect(rows()).toEqual(['Soup 3', 'Pizza 1'])
  cartLines.removeManyFromCart(line, 3)
  expect(rows()).toEqual(['Pizza 1'])
  cartLines.removeFromCart(line)
  expect(rows()).toEqual(['Pizza 1'])
})

test('a note is for all portions of a dish, and is kept apart from its options', () => {
  add(soup)
  add(soup)
  add(pizza, { note: '(1) Extras: Ham<br>; hot' })
  const write = (line: CartItem | undefined, text: string, button: string) => {
    if (line) cartLines.addNoteToCart(line)
    vi.runAllTimers()
    answer(text, button)
    vi.runAllTimers()
  }
  write(cart.lines[0], 'a < b; & more', 'OK')
  write(cart.lines[2], 'cold ', 'OK')
  write(cart.lines[2], 'never', 'Cancel')
  expect(rows()).toEqual(['Soup a < b; & more 2', 'Pizza (1) Extras: Ham<br>; cold 1'])
  expect(lineNote.ownWords(cart.lines[0]?.note ?? '')).toBe('a < b; & more')
  // One more from the menu: it stands first, and has its options apart.
  add(pizza, { arraySelectedGroupOptions: extras([0, 'Ham']) })
  write(cart.lines[2], 'warm', 'OK')
  expect(cart.lines.slice(2).map(({ note }) => note)).toEqual(['warm', '(1) Extras: Ham<br>; warm'])
})

test.each([
  ['', [], '', 0],
  ['no onions', [], 'no onions', 0],
  ['; no onions', [], 'no onions', 0],
  ['no onions; extra salt', [], 'no onions; extra salt', 0],
  [
    '(1)Size: Large <br>(2)Extras: Ham, Cheese; <b>hot</b>',
    ['Size: Large', 'Extras: Ham,Cheese'],
    '&lt;b&gt;hot&lt;/b&gt;',
    3,
  ],
  ['(1)Side: Fish &amp; chips', ['Side: Fish & chips'], '', 1],
  ['(1)Size: ', ['Size: '], '', 0],
])('reads the note "%s"', (note, groups, manualNotes, parsedOptionsCount) => {
  const parsed = lineNote.parseNotes(note)
  expect(parsed).toMatchObject({ manualNotes, parsedOptionsCount })
  expect(parsed.selectedOptions.map(({ groupName, options }) => `${groupName}: ${options.join()}`)).toEqual(
    groups,
  )
})

test('options are written for the order and for the cart', () => {
  add(pizza, {
    arraySelectedOptions: [{ name: 'Size', price: '1', content: 'Large' }],
    arraySelectedGroupOptions: extras([2, 'Cheese'], [0, 'Ham & egg']),
  })
  const [line] = cart.lines as [CartItem]
  expect(lineIdentity.formatOptionsCart(line)).toBe('(1) Size: Large<br/>(2) Extras: Ham &amp; egg, Cheese')
  expect(lineIdentity.formatOptions(line)).toBe('(1)Size: Large <br>(2)Extras: Ham &amp; egg, Cheese')
})

test('a dish that has sold out since it was added is known as soon as the menu has come anew', () => {
  add(soup)
  add(pizza)
  state.json_MenuInfo = [pizza, { ...soup, out_of_stock: '1' }]
  expect(cartLines.titlesOf(cartLines.soldOut())).toBe('Soup')
  state.json_MenuInfo = [soup]
  expect(cartLines.titlesOf(cartLines.soldOut())).toBe('Pizza')
})

test('a page out of the back/forward cache has lost what was ordered meanwhile, and nothing else', () => {
  cartLines.followOtherWindows()
  const sleep = (meanwhile = () => {}) => {
    window.dispatchEvent(new Event('pagehide'))
    meanwhile()
    window.dispatchEvent(new Event('pageshow'))
  }
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('Full')
  })
  add(pizza)
  sleep()
  expect(rows()).toEqual(['Pizza 1'])
  full.mockRestore()
  add(soup)
  sleep(() => local.setItem('takeaway_OrderNote', 'No nuts'))
  expect([rows(), cart.note]).toEqual([['Pizza 1', 'Soup 1'], 'No nuts'])
  sleep(() => localStorage.clear())
  expect([rows(), cart.note]).toEqual([[], ''])
})
