import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dataStores } from '../core/dataStores.ts'
import { deviceStore } from '../core/deviceStore.ts'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { forms } from './openForm.ts'
import { openRecordList } from './records/openRecordList.ts'
import type { ViewDataWidget } from './records/recordList.ts'
import { required } from './sending/required.ts'
import { backButton } from '../shell/backButton.ts'
import { openPages } from '../shell/page.ts'
import { startTestApp } from '../shell/testApp.fixture.ts'
import { button } from '../ui/button.ts'
import { openForm, type FieldDefinition, type FieldMap, type FormOptions, type FormWidget } from './index.ts'

const mapOf = (fields: FieldDefinition[]): FieldMap => Object.fromEntries(fields.entries())
const formTab = (tab_id: string, label: string, fields: FieldDefinition[], more: Partial<Tab> = {}): Tab => ({
  tab_id,
  name: 'form',
  label,
  tab_parent_id: '0',
  tab_blob: mapOf(fields),
  ...more,
})

const crust = formTab('2', 'Crust', [{ type: 'input', name: 'kind', title: 'Kind' }])
const bakes = formTab('3', 'Bakes', [{ type: 'input', name: 'what', title: 'What' }], { name: 'viewdata' })

beforeEach(async () => {
  vi.useFakeTimers()
  await startTestApp([crust, bakes])
})
afterEach(() => {
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
})

function open(fields: FieldDefinition[], options: FormOptions = {}): FormWidget {
  return openForm('Order', { fields: mapOf(fields), ...options })
}

const input = (name: string, more: Partial<FieldDefinition> = {}): FieldDefinition => ({
  type: 'input',
  name,
  title: name,
  ...more,
})
const fromField = (value: string) => ({ type: 'field', value })

function type(form: FormWidget, name: string, text: string): void {
  const control = form.getField(name)?.control
  control?.setValue(text)
  control?.el.dispatchEvent(new Event('input', { bubbles: true }))
}

const inFront = () => openPages().at(-1)
const titleInFront = () => inFront()?.el.querySelector('.x-toolbar-title')?.textContent
function tap(name: string): void {
  // Right after a page has closed, its title bar takes no taps.
  vi.advanceTimersByTime(1000)
  const buttons = [...(inFront()?.el.querySelectorAll<HTMLElement>('button') ?? [])]
  const found = buttons.find((button) =>
    `${button.textContent}${button.getAttribute('aria-label')}`.includes(name),
  )
  if (!found) throw new Error(`No button "${name}" among ${buttons.map(({ textContent }) => textContent)}`)
  found.click()
}

const formulas: [formula: string, values: Record<string, string>, option: object, shown: string][] = [
  ['(a * b)', { a: '2', b: '3.5' }, { dp: 2 }, '7.00'],
  ['a * 1', { a: '1.005' }, { dp: '2' }, '1.01'],
  ['a + b', { a: '0.1', b: '0.2' }, {}, '0.3'],
  ['(a * b)', { a: '2', b: '' }, { dp: 2 }, ''],
  ['a * 2', { a: '2', b: '' }, {}, '4'],
  ['a ? a : "-"', { a: '0' }, {}, '-'],
  ['a * 2', { a: 'two' }, {}, ''],
  ['a * 2', { a: '2,5' }, { dp: 2 }, '5.00'],
  ['a == "£5" ? 5 : 12', { a: '£5' }, {}, '5'],
  ['"Tables " + a', { a: '1,2' }, {}, 'Tables 1,2'],
  ['a == "£0" ? 0 : 12', { a: '£0' }, {}, '0'],
  ['a + " x " + b', { a: '1,2', b: '2,5' }, {}, '1,2 x 2,5'],
  ['a == "VIP" ? b + 5 : b', { a: 'VIP', b: '12,50' }, {}, '17.5'],
  ['a == "" ? 0 : a * 2', { a: '£10' }, {}, '20'],
  ['a == "none" ? 40 : 40 - a', { a: '£5' }, {}, '35'],
  ['a === "£5" ? a * 2 : 0', { a: '£5' }, {}, '10'],
  ['"€ " + a * b', { a: '12,50', b: '2' }, {}, '€ 25'],
  ['a + ", " + b', { a: 'Mill Lane 2', b: '01067' }, {}, 'Mill Lane 2, 01067'],
  ['a / 0', { a: '1' }, {}, ''],
  ['a *', { a: '1' }, {}, ''],
]
test.each(formulas)('%s of %j with %j gives "%s"', (formula, values, option, shown) => {
  const vars = Object.fromEntries(['a', 'b'].map((name) => [name, fromField(name)]))
  const form = open([
    input('a'),
    input('b'),
    input('c', { option: { equation: { formula, vars }, ...option } }),
  ])
  for (const [name, text] of Object.entries(values)) type(form, name, text)
  expect(form.getData().c).toBe(shown)
})

test('formulas feed each other, headers show them, and a circle ends', () => {
  const sum = (formula: string, ...names: string[]) => ({
    equation: { formula, vars: Object.fromEntries(names.map((name) => [name, fromField(name)])) },
  })
  const strict = { formula: 'gone', strict: true, vars: { gone: fromField('gone') } }
  const form = open([
    { type: 'header', title: '<b>{calc}</b>', option: sum('note', 'note') },
    input('total', { option: JSON.stringify(sum('net * 1.5', 'net')) }),
    input('net', { option: sum('cups * 2', 'cups') }),
    input('cups'),
    input('note'),
    input('x', { option: sum('y + 1', 'y') }),
    input('y', { option: sum('x + 1', 'x') }),
    input('kept', { value: 'as it was', option: { equation: strict } }),
  ])
  type(form, 'cups', '4')
  type(form, 'x', '1')
  expect(form.getData()).toMatchObject({ net: '8', total: '12', kept: 'as it was' })
  type(form, 'note', '<i>hot</i>')
  expect(form.panel.el.querySelector('b')?.textContent).toBe('<i>hot</i>')
})

test('a select filled from a data store keeps the choice of its record', () => {
  const shops = [
    { name: 'Mill', id: 'm', town: 'Ely' },
    { name: 'Farm', id: 'f', town: 'Ely' },
    { name: 'Farm again', id: 'f', town: 'Ely' },
    { name: 'Dairy', id: 'd', town: 'York' },
  ]
  for (const shop of shops) dataStores.dataStore_addItem('Shops', shop)
  const option = { store: 'Shops', textKey: 'name', valueKey: 'id', filter: { town: fromField('town') } }
  const fields = [input('town'), { type: 'selectData', name: 'shop', title: 'Shop', option }]
  const form = open(fields, { data: { town: 'Ely', shop: 'f' } })
  const texts = () => [...form.panel.el.querySelectorAll('option')].map(({ text }) => text)
  expect([texts(), form.getData().shop]).toEqual([['Mill', 'Farm'], 'f'])
  type(form, 'town', 'York')
  expect([texts(), form.getData().shop]).toEqual([['Dairy'], 'd'])
  type(form, 'town', 'Rome')
  expect([texts(), form.getData().shop]).toEqual([[''], ''])
})

test('the title follows the values, and is the usual one without them', () => {
  const parts = [{ type: 'fixed', value: '' }, fromField('name'), fromField('vegan')]
  const diet = {
    type: 'checkGroup',
    title: 'Diet',
    child: [{ type: 'check', name: 'vegan', title: 'Vegan' }],
  }
  const tab = formTab('9', 'Order', [input('name'), diet], { dynamicTitle: JSON.stringify(parts) })
  const form = openForm('Order', { tab, crumbs: [{ title: 'All', widget: { closeFromCrumb: vi.fn() } }] })
  expect(titleInFront()).toBe('Order')
  type(form, 'name', 'Ann')
  const path = [...(inFront()?.el.querySelectorAll('.breadcrumb_bar button') ?? [])]
  expect([titleInFront(), form.dynamicTitle, path.map(({ textContent }) => textContent?.trim())]).toEqual([
    'Ann',
    'Ann',
    ['All', 'Ann'],
  ])
  inFront()?.el.querySelector<HTMLElement>('[name=vegan]')?.click()
  expect(titleInFront()).toBe('Annvegan')
})

const order = [
  input('dishes_count', { type: 'total_count', default_value: 'Ourdishes' }),
  input('price', { type: 'total_sum', default_value: 'Ourdishes::price' }),
  { type: 'subform', name: 'Our dishes', title: 'Dishes', option: { tab_id: '3' } },
  { type: 'subform', name: 'Crust', title: '<b>Crust</b>', option: { tab_id: '2' } },
  input('oven', {
    option: { dependency: { fields: { crust: fromField('Crust') }, display: 'hidden' as const } },
  }),
]

test('subforms and their totals work in a form whose names have no letters of ours', () => {
  state.json_TabInfo?.tabs.unshift(formTab('9', 'Log', [input('mood')], { name: 'viewdata' }))
  const form = open(
    [
      { type: 'subform', name: 'Πιάτα', title: 'Πιάτα', option: { tab_id: '3' } },
      { type: 'subform', name: 'Ποτά', title: 'Ποτά', option: { tab_id: '3' } },
      input('Σύνολο', { type: 'total_sum', default_value: '::Τιμή' }),
      input('Όνομα'),
    ],
    { data: { Πιάτα: [{ item: { Τιμή: '4.5' } }, { item: { Τιμή: '3' } }] } },
  )
  expect(form.getData().Σύνολο).toBe('7.5')
  tap('Πιάτα')
  expect(titleInFront()).toBe('Πιάτα')
  tap('Add')
  expect(inFront()?.el.textContent).toContain('What')
})

test('two buttons for one subform lead to the same records, which count once', () => {
  const dishes = { type: 'subform', name: 'Dishes', title: 'Dishes', option: { tab_id: '3' } }
  const count = input('count', { type: 'total_count', default_value: 'Dishes' })
  const form = open([dishes, count, dishes], { data: { Dishes: [{ item: {} }] } })
  expect(form.getData().count).toBe('1')
  tap('Dishes')
  tap('Add')
  tap('Back')
  tap('Back')
  vi.advanceTimersByTime(600)
  expect(form.getData()).toMatchObject({ count: '2', Dishes: [{}, {}] })
})

test('the record of a form inside is handed back, and can be opened again', () => {
  const form = open(order, { autosave: false })
  expect(form.getField('oven')?.parts[0]?.shown).toBe(false)
  tap('Crust')
  expect(titleInFront()).toBe('Crust')
  tap('Cancel')
  expect(form.getData().Crust).toBe('')

  tap('Crust')
  const inner = form.openSubform
  const kind = inFront()?.el.querySelector<HTMLInputElement>('input[name=kind]')
  if (kind) kind.value = 'dark'
  tap('Save')
  expect([inner?.name, form.openSubform]).toEqual(['Crust', undefined])
  expect(form.getData().Crust).toEqual([{ item: { kind: 'dark' } }])
  expect(form.getField('oven')?.parts[0]?.shown).toBe(true)
  tap('Crust')
  expect(inFront()?.el.querySelector<HTMLInputElement>('input[name=kind]')?.value).toBe('dark')
  const crustForm = state.widgets.Crust2form as FormWidget
  crustForm.remove()
  expect(form.getData().Crust).toBe('')
})

test('of several lists of one name a subform has the one that it names', () => {
  state.json_TabInfo?.tabs.unshift(formTab('9', 'Bakes', [input('mood')], { name: 'viewdata' }))
  open([{ type: 'subform', name: 'Bakes', title: 'Bakes', option: { tab_id: '3' } }])
  tap('Bakes')
  tap('Add')
  expect(inFront()?.el.textContent).toContain('What')
})

test('boxes that share a name are told apart, also in a stored record', () => {
  const box = { type: 'check', name: 'morning', title: 'Morning' }
  const days = ['Monday', 'Tuesday', 'Friday'].map((name) => ({
    type: 'checkGroup',
    name,
    title: name,
    req: name === 'Tuesday',
    child: [box],
  }))
  const boxes = (form: FormWidget) => [...form.panel.el.querySelectorAll<HTMLInputElement>('[type=checkbox]')]
  const form = open(days)
  boxes(form)[0]?.click()
  expect([form.getData().morning, required.isComplete(form)]).toEqual([['morning'], false])
  boxes(form)[0]?.click()
  expect(form.getData().morning).toEqual([])
  boxes(form)[1]?.click()
  expect([form.getData().morning, required.isComplete(form)]).toEqual([['morning'], true])
  const again = open(days, { data: form.save() })
  expect(boxes(again).map(({ checked }) => checked)).toEqual([false, true, false])
})

test('totals count the records of a list inside, and cancelling keeps the stored ones', () => {
  const prices = ['1 250,00', '12,50 EUR', 'n/a', '', '.5', '-£5']
  const data = { 'Our dishes': prices.map((price) => ({ item: { price } })) }
  const form = open(order, { data })
  expect(form.getData()).toMatchObject({ dishes_count: '6', price: '1258' })
  tap('Dishes')
  const list = openPages().length
  tap('Add')
  tap('Back')
  tap('Back')
  vi.advanceTimersByTime(600)
  expect([list, form.getData().dishes_count, data['Our dishes'].length]).toEqual([2, '7', 6])
  form.reset()
  expect(form.getData()).toMatchObject({ dishes_count: '0', price: '0', 'Our dishes': '' })
})

/** A record form of the list of bakes. */
function openBake(list: ViewDataWidget, what: string, position: number | 'new' = 'new'): HTMLInputElement {
  vi.advanceTimersByTime(1000)
  list.editItem(position)
  const control = inFront()?.el.querySelector<HTMLInputElement>('input[name=what]')
  if (!control) throw new Error('No form')
  control.value = what
  control.dispatchEvent(new Event('input', { bubbles: true }))
  return control
}
const stored = (name: string) =>
  dataStores
    .getDataStore(name)
    .all()
    .map(({ item }) => item)

test('a record is stored with the totals of the list that is open in it', () => {
  const dishes = { type: 'subform', name: 'Dishes', title: 'Dishes', option: { tab_id: '3' } }
  const count = input('count', { type: 'total_count', default_value: 'Dishes' })
  const dependency = { fields: { dishes: fromField('Dishes') }, resetOnChange: true }
  const menus = formTab('9', 'Menus', [dishes, count, input('note', { option: { dependency } })], {
    name: 'viewdata',
  })
  openRecordList('Menus', { tab: menus }).editItem('new')
  const form = state.widgets.Menus9form as FormWidget
  tap('Dishes')
  tap('Add')
  type(state.widgets.Dishes3form as FormWidget, 'what', 'Pie')
  const Dishes = [{ item: { what: 'Pie' } }]
  expect(stored('Menus')).toEqual([{ count: '1', Dishes, note: '' }])
  tap('Back')
  tap('Back')
  type(form, 'note', 'Hot')
  expect(stored('Menus')).toEqual([{ count: '1', Dishes, note: 'Hot' }])
})

test('the phone’s back key does what the button in the title bar does', () => {
  const list = openRecordList('Bakes', { tab: { ...bakes, as: 'false' } })
  openBake(list, 'Rye')
  backButton.backToApp()
  expect([openPages().length, stored('Bakes')]).toEqual([1, []])

  const saving = openRecordList('Bakes', { tab: bakes })
  openBake(saving, 'Bun')
  const full = vi.spyOn(deviceStore, 'setItem').mockImplementation(() => {
    throw new Error('Full')
  })
  const open = openPages().length
  backButton.backToApp()
  full.mockRestore()
  expect(openPages()).toHaveLength(open)
  backButton.backToApp()
  expect([openPages().length, stored('Bakes')]).toEqual([open - 1, [{ what: 'Bun' }]])
})

test('a record keeps what its form has no field for', () => {
  dataStores.dataStore_addItem('Bakes', { what: 'Rye', price: '3' })
  openBake(openRecordList('Bakes', { tab: bakes }), 'Bun', 0)
  tap('Back')
  expect(stored('Bakes')).toEqual([{ what: 'Bun', price: '3' }])
})

test('a record is kept before its maker decides what the way back does', () => {
  const list = openRecordList('Bakes', { tab: bakes })
  list.index = 'new'
  const onBack = vi.fn(() => expect(stored('Bakes')).toEqual([{ what: 'Rye' }]))
  const form = openForm('Bakes', { tab: bakes, parent: list, submitType: 'return', onBack })
  form.getField('what')?.write('Rye')
  tap('Back')
  expect(onBack).toHaveBeenCalledWith(form)
})

test('a form tab opened from a list has the word of its owner for the way back', () => {
  state.json_AppearanceInfo = { back_button_style: button.back.ARROW_LABEL }
  const tab = formTab('9', 'Order', [], { backButtonText: 'Not now' })
  const page = forms.showMoreFormPanel('Order', { tab })
  tap('Not now')
  expect(page.shown).toBe(false)
})

test('deleting removes the record for good, a late change brings it back no more', async () => {
  const list = openRecordList('Bakes', { tab: bakes })
  openBake(list, 'Rye')
  tap('Back')
  const control = openBake(list, 'Dark rye', 0)
  const form = state.widgets.Bakes3form as FormWidget
  form.remove()
  control.value = 'Late'
  control.dispatchEvent(new Event('input', { bubbles: true }))
  expect([stored('Bakes'), openPages().length]).toEqual([[], 1])
})

test('what a memory field holds is remembered once, and replaces nothing', () => {
  for (const tea of ['Teapot', 'tea']) dataStores.dataStore_addItem('drink_mem', tea)
  const form = open([input('drink', { option: { inputMem: true } })])
  for (const text of ['Tea', 'Tea', '']) {
    type(form, 'drink', text)
    form.save()
  }
  type(form, 'drink', 'Typing')
  expect(stored('drink_mem')).toEqual(['Teapot', 'tea', 'Tea'])
})

test('a form that shows only locks the page, until it closes in whatever way', () => {
  const below = open([input('free'), input('sum', { type: 'total_count' })])
  openForm('Look', {
    fields: { 1: input('a'), 2: { type: 'check', name: 'b', title: 'b' } },
    disableFields: true,
  })
  const controls = () => [
    ...document.querySelectorAll<HTMLInputElement>('.form_panel input:not([type=hidden])'),
  ]
  expect(controls().every(({ disabled, readOnly }) => disabled || readOnly)).toBe(true)
  backButton.backToApp()
  expect(
    [below.getField('free'), below.getField('sum')].map((field) => field?.control?.control),
  ).toMatchObject([{ readOnly: false }, { readOnly: true }])
})

test('a tap on the path closes what lies above, up to a form that can not be saved', () => {
  const closed: string[] = []
  const crumb = (title: string, stays = false) => ({
    title,
    widget: {
      closeFromCrumb() {
        closed.push(title)
        return !stays
      },
    },
  })
  const form = openForm('Order', {
    fields: {},
    crumbs: [crumb('a'), crumb('b'), crumb('c', true), crumb('d')],
  })
  form.crumbs?.navigate(0)
  expect([closed, openPages().length]).toEqual([['d', 'c'], 0])
})

test('a form that comes on show clears nothing that its record holds', () => {
  dataStores.dataStore_addItem('Shops', { name: 'Mill', town: 'Ely' })
  dataStores.dataStore_addItem('Shops', { name: 'Farm', town: 'Ely' })
  const follows = (name: string, rule: object) => ({
    option: { dependency: { fields: { it: fromField(name) }, ...rule } },
  })
  const option = { store: 'Shops', textKey: 'name', filter: { town: fromField('town') } }
  const fields = [
    input('town'),
    { type: 'selectData', name: 'shop', title: 'Shop', option },
    input('aisle', follows('shop', { resetOnChange: true })),
    input('dishes_count', { type: 'total_count', default_value: 'Dishes' }),
    input('plates', follows('dishes_count', { reset: true })),
    input('spoons', follows('dishes_count', { resetOnChange: true })),
    { type: 'subform', name: 'Dishes', title: 'Dishes' },
  ]
  const data = { town: 'Ely', shop: 'Farm', aisle: '7', plates: '4', spoons: '5', Dishes: [{ item: {} }] }
  const form = open(fields, { data })
  expect(form.getData()).toMatchObject({ ...data, dishes_count: '1' })
  type(form, 'town', 'York')
  expect(form.getData()).toMatchObject({ aisle: '' })
})

test('a look at a list inside clears nothing that hangs on it', () => {
  const follows = (rule: object) => ({
    option: { dependency: { fields: { it: fromField('Dishes') }, ...rule } },
  })
  const dishes = { type: 'subform', name: 'Dishes', title: 'Dishes', option: { tab_id: '3' } }
  const fields = [
    dishes,
    input('plates', follows({ reset: true })),
    input('note', follows({ resetOnChange: true })),
  ]
  const form = open(fields, { data: { plates: '4', note: 'Hot' } })
  tap('Dishes')
  tap('Back')
  expect(form.getData()).toMatchObject({ plates: '4', note: 'Hot' })
  tap('Dishes')
  tap('Add')
  tap('Back')
  tap('Back')
  expect(form.getData()).toMatchObject({ plates: '4', note: '' })
})

test('an answer that is taken back empties all that it asked for, but no older record', () => {
  const dependency = { fields: { trip: fromField('trip') }, reset: true }
  const option = { dependency }
  const hidden = { dependency: { ...dependency, display: 'hidden' as const } }
  const week = JSON.stringify({ dateOption: { defaultValue: { date: '2027-03-05' } } })
  const fields = [
    input('trip'),
    {
      type: 'dateGroup',
      name: 'dates',
      title: 'Back',
      option: hidden,
      child: [input('back', { option: week })],
    },
    { type: 'checkGroup', name: 'bags', title: 'Bags', option, child: [input('small'), input('large')] },
    input('seat', { option, value: 'Window' }),
    input('fare', { option: { ...option, equation: { formula: '4 * 5', vars: {} } } }),
  ]
  const none = { back: '', seat: '', fare: '' }
  const form = open(fields)
  expect(form.getData()).toMatchObject(none)
  type(form, 'trip', 'Return')
  expect(form.getData()).toMatchObject({ back: 'Fri Mar 05 2027', seat: 'Window', fare: '20' })
  form.getField('bags')?.controls[0]?.setValue(true)
  type(form, 'trip', '')
  // Ticks that are still in sight stay.
  expect(form.getData()).toMatchObject({ ...none, small: 'small' })
  type(form, 'seat', 'Aisle')
  vi.advanceTimersByTime(10)
  form.panel.fire('activate', form.panel)
  expect(form.getData()).toMatchObject({ ...none, seat: 'Aisle' })
  type(form, 'trip', 'Return')
  expect(form.getData()).toMatchObject({ seat: 'Aisle', fare: '20' })

  const data = { back: 'Thu Mar 04 2027', small: 'small' }
  expect(open(fields, { data }).getData()).toMatchObject(data)
})

test('totals go on without an extra that nobody asks for', () => {
  const dependency = { fields: { it: fromField('extra') }, reset: true }
  const sum = (formula: string, name: string, more = {}) => ({
    equation: { formula, vars: { [name]: fromField(name) }, ...more },
  })
  const hanging = { fields: { it: fromField('guests') }, reset: true }
  const guests = [input('0'), input('3')]
  const form = open([
    input('extra'),
    {
      type: 'selectGroup',
      name: 'guests',
      title: 'Guests',
      child: guests,
      option: { dependency: { ...dependency, display: 'hidden' } },
    },
    input('price', { req: true, option: { dependency, ...sum('guests * 20', 'guests') } }),
    input('total', {
      option: { dependency: hanging, ...sum('(1 + guests) * 20', 'guests', { strict: true }) },
    }),
    input('sum', { option: sum('20 + 1 * price', 'price') }),
    { type: 'header', title: '<b>{calc}</b>', option: { dependency, ...sum('total * 1', 'total') } },
  ])
  const totals = () => {
    const { total, sum } = form.getData()
    return [total, sum, form.panel.el.querySelector('b')?.textContent, required.isComplete(form)]
  }
  expect(totals()).toEqual(['20', '20', '20', true])
  type(form, 'extra', 'Yes')
  form.getField('guests')?.setValue('3')
  expect(totals()).toEqual(['80', '80', '80', true])
  type(form, 'extra', '')
  expect(totals()).toEqual(['20', '20', '20', true])
})

test('a total goes on without a number that hangs on a select that nobody asks for', () => {
  const follows = (name: string, display?: 'hidden') => ({
    dependency: { fields: { it: fromField(name) }, reset: true, display },
  })
  const equation = { formula: '(1 + guests) * 20', vars: { guests: fromField('guests') } }
  const form = open([
    input('extra'),
    { type: 'selectGroup', name: 'menu', child: [input('Meat')], option: follows('extra', 'hidden') },
    input('guests', { value: '0', option: follows('menu') }),
    input('total', { option: { equation } }),
  ])
  expect(form.getData().total).toBe('20')
})

test('a total that lacks what it is for holds the form up', () => {
  const tickets = { tickets: fromField('tickets') }
  const equation = { formula: 'tickets * 20', vars: tickets }
  const form = open([
    input('tickets'),
    input('price', { option: { dependency: { fields: tickets, reset: true }, equation } }),
    input('total', {
      req: true,
      option: { equation: { formula: 'price + 5', vars: { price: fromField('price') } } },
    }),
  ])
  expect(required.isComplete(form)).toBe(false)
  type(form, 'tickets', '2')
  expect([form.getData().total, required.isComplete(form)]).toEqual(['45', true])
})

test('a look at an older record keeps what hangs on a newer field that hangs on another', () => {
  const follows = (name: string, rule: object) => ({
    option: { dependency: { fields: { it: fromField(name) }, ...rule } },
  })
  const icing = {
    type: 'radioGroup',
    name: 'icing',
    default_value: 'white',
    child: [input('white')],
    ...follows('cake', { reset: true }),
  }
  const older = [
    input('text', follows('icing', { reset: true })),
    input('size', follows('icing', { resetOnChange: true })),
  ]
  const data = { text: 'Ann, 40', size: 'L' }
  expect(open([input('cake'), icing, ...older], { data }).getData()).toMatchObject({ ...data, icing: [] })
})

test('a field that waits for a choice is out of sight until there is one', () => {
  const pay = { type: 'radioGroup', name: 'pay', child: [input('cash'), input('card')] }
  const option = { dependency: { fields: { pay: fromField('pay') }, display: 'hidden' as const } }
  const form = open([pay, input('change', { option })])
  const isShown = () => form.getField('change')?.parts[0]?.shown
  expect(isShown()).toBe(false)
  form.panel.el.querySelector<HTMLElement>('input[type=radio]')?.click()
  expect(isShown()).toBe(true)
})

test('what opens by itself waits for the login of its tab', () => {
  const dishes = { type: 'subform', name: 'Dishes', title: 'Dishes', option: { autoOpen: true } }
  const tab = formTab('4', 'Party', [dishes], { login_api: '{}' })
  forms.showMoreFormPanel('Party', { tab })
  vi.advanceTimersByTime(100)
  expect(titleInFront()).toBe('Party')
  local.setItem('login_user', 'ann')
  void protectedStore.setItem('login_password', '')
  person.changed()
  person.changed()
  vi.advanceTimersByTime(100)
  expect(openPages()).toHaveLength(2)
  expect(titleInFront()).toBe('Dishes')
})

test('a subform that was cleared keeps what is added afterwards', () => {
  const rule = { dependency: { fields: { guests: fromField('guests') }, reset: true } }
  const dishes = { type: 'subform', name: 'Dishes', title: 'Dishes', option: rule }
  const form = open([input('guests'), dishes], { data: { guests: '2', Dishes: [{ item: { what: 'Bun' } }] } })
  type(form, 'guests', '')
  expect(form.getData().Dishes).toBe('')
  tap('Dishes')
  tap('Add')
  tap('Back')
  tap('Back')
  expect(form.getData().Dishes).toHaveLength(1)
})

test('the records that were picked for a stored one can be tapped', () => {
  const api = { url: '', params: {}, listView: '{name}' }
  const data = { rooms: [{ name: 'Loft' }] }
  const form = open([{ type: 'selectItemList', name: 'rooms', title: 'Rooms', option: { api } }], { data })
  const room = form.panel.el.querySelector('.selectItemListPanel_item')
  expect(room?.textContent).toContain('Loft')
  expect(room?.closest('[inert]')).toBeNull()
})
