import { beforeEach, expect, test, vi } from 'vitest'
import { alerts, type MessageBoxOptions } from '../ui/alerts.ts'
import { calls } from '../core/calls.ts'
import { replies } from './replies.ts'
import { typedValues, type ValueForm } from './typedValues.ts'
import type { ReplyRules, TypedValue } from './valueTypes.ts'

const field = (value: string, more: Partial<TypedValue> = {}): TypedValue => ({
  type: 'field',
  value,
  ...more,
})

let form: ValueForm & { apiStore: Record<string, unknown> }
const shown: (string | null | undefined)[][] = []

beforeEach(() => {
  localStorage.clear()
  shown.length = 0
  vi.spyOn(alerts, 'MessageBox').mockImplementation(function (options: MessageBoxOptions = {}) {
    shown.push([options.title, options.message])
    options.callback?.('ok')
  })
  form = {
    apiStore: {},
    getData: () => ({
      first: 'Ann',
      zero: 0,
      items: [{ item: { price: 2 } }, { item: { price: '3.5' } }],
      rooms: [{ a: 1, b: 2 }, { a: 3 }],
    }),
  }
})

test('a map gives the values by name, what is missing is an empty text', () => {
  const map = {
    name: field('first'),
    zero: field('zero'),
    total: field('items[s].price'),
    missing: field('last'),
    user: { type: 'app', value: 'user' },
    other: { type: 'app', value: 'other' },
    text: { type: 'template', value: 'Dear {formValues.first}' },
    odd: { type: 'sum', value: 1 },
    rooms: field('rooms', { array_syntax: '[x]' }),
  }
  const spread = { 'rooms[0]a': 1, 'rooms[0]b': 2, 'rooms[1]a': 3 }
  expect(typedValues.resolveAll(form, map)).toEqual({
    name: 'Ann',
    zero: 0,
    total: 5.5,
    missing: '',
    user: '',
    other: 'other',
    text: 'Dear Ann',
    odd: '',
    ...spread,
  })
  expect(typedValues.resolveAll(form, { missing: field('last') }, true)).toEqual({ missing: false })
  expect(typedValues.resolveAll(form, undefined)).toBe(false)
})

test('the name of a field may look like anything, also like a path', () => {
  const named = { 'full name': 'Ann', 'home-postcode': 'HY4', 'No. of guests': '2' }
  const dishes = [{ item: { price: '3', 'to go': 1 } }, { item: { price: 4, 'to go': 2 } }]
  form.getData = () => ({ ...named, address: { city: 'Ely' }, 'Our dishes': dishes, __parent: named })
  const map = Object.fromEntries(Object.keys(named).map((name) => [name, field(name)]))
  expect(typedValues.resolveAll(form, map)).toEqual(named)
  expect(typedValues.resolve(form, field('address.city'))).toBe('Ely')
  expect(typedValues.resolve(form, field('Our dishes[s].price'))).toBe(7)
  expect(typedValues.resolve(form, field('Our dishes[s].to go'))).toBe(3)
  expect(typedValues.resolve(form, field('__parent.full name'))).toBe('Ann')
  expect(typedValues.fieldsIn(map)).toEqual(expect.arrayContaining(Object.keys(named)))
  expect(typedValues.fieldsIn({ city: field('address.city'), sum: field('items[s].price') })).toEqual(
    expect.arrayContaining(['address', 'items']),
  )
})

test('a date is written into the patterns', () => {
  const format = [{ type: 'date', pattern: 'DD/MM/YYYY' }]
  const date = { type: 'fixed', value: 'Tue Mar 05 2024', format }
  expect(typedValues.resolve(form, date)).toBe('05/03/2024')
  expect(typedValues.resolve(form, { ...date, value: '' })).toBe('')
})

test('kept values are found under their paths, those of the parent form, too', () => {
  form.apiStore = {
    'data.rooms': [
      { id: 4, name: 'Attic' },
      { id: 7, name: 'Barn' },
    ],
    token: 't9',
  }
  const child = { ...form, apiStore: {}, parent: { apiStore: form.apiStore } }
  const store = (value: string, more: Partial<TypedValue> = {}) =>
    typedValues.resolve(child, { type: 'store', value, ...more })
  expect(store('__parent.token')).toBe('t9')
  expect(store('token')).toBe(false)
  expect(store('__parent.data.rooms[1].name')).toBe('Barn')
  const second = { path: 'id', condition: 'value > 4' }
  expect(store('__parent.data.rooms', { findInArray: second })).toEqual({ id: 7, name: 'Barn' })
})

const read = (reply: unknown, response?: ReplyRules) =>
  replies.read(form, reply, { url: '', ...(response && { response }) })

test('a good reply gives its data, with values looked up elsewhere in it', () => {
  const reply = {
    status: 'ok',
    token: 't9',
    data: { items: [{ name: 'Scone', cat: 12 }] },
    categories: { 12: 'Cakes' },
  }
  const data = read(reply, {
    success: { path: 'status', condition: "value == 'ok'" },
    path: 'data.items',
    lookups: [{ fromPath: 'categories', property: 'cat', toPath: 'category' }],
    store: ['token'],
  })
  expect(data).toEqual([{ name: 'Scone', cat: 12, category: 'Cakes' }])
  expect(form.apiStore).toEqual({ token: 't9' })
  expect(read([])).toEqual([])
  expect([read('text'), read(null), read({}, {})]).toEqual([false, false, false])
  expect(shown).toEqual([])
})

const busy = 'Your request could not be completed, please try again later.'
const isOk = { path: 'status', condition: "value == 'ok'" }

test.each<[string, object, ReplyRules, string[][]]>([
  [
    'with a message',
    { error: 1, message: 'Full' },
    {},
    [
      ['Error', 'Full [104]'],
      ['Error', 'Full'],
    ],
  ],
  ['that fails its rule', { status: 'OK' }, { success: isOk }, [['Error', busy]]],
  ['that lacks the value', { message: 'x' }, { success: isOk }, [['Error', busy]]],
  [
    'with a message of its rule',
    { status: 'no', why: 'late' },
    {
      success: isOk,
      error: {
        message: { title: 'Sorry', text: 'No', short: { type: 'template', value: 'Too {responseData.why}' } },
      },
    },
    [['Sorry', 'Too late']],
  ],
])('a bad reply %s is told', (_, reply, rules, told) => {
  expect(read(reply, rules)).toBe('error')
  expect(shown).toEqual(told)
})

test('a value of false is one: a rule may ask for it', () => {
  const rules = { success: { path: 'error', condition: 'value == false' } }
  expect(read({ error: false }, rules)).toEqual({ error: false })
  expect([read({ error: true }, rules), read({ ok: 1 }, rules)]).toEqual(['error', 'error'])
})

test('the long text of a message goes to the message centre', () => {
  const added = vi.fn()
  calls.messageCentre_addMessage = added
  const full = { type: 'template', value: 'Code {responseData.code}' }
  const action = { message: { title: 'Done', text: 'Sent', full }, action: 'messageCentre' }
  expect(replies.act(form, action, { code: 7 })).toBe(true)
  expect(added).toHaveBeenCalledWith({
    message: { message_body: 'Code 7', message_type: 'adminMessage' },
    showTab: true,
  })
})
