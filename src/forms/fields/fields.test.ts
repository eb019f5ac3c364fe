import { beforeEach, expect, test, vi } from 'vitest'
import { dataStores } from '../../core/dataStores.ts'
import { state } from '../../core/state.ts'
import { Picker } from '../../screen/picker.ts'
import { allPanels, type Item } from '../../screen/index.ts'
import type { SelectField, TextField } from '../../screen/fields.ts'
import { position } from '../../services/position.ts'
import { alerts } from '../../ui/alerts.ts'
import { forms } from '../openForm.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import type { FieldDefinition, FormOptions, FormParent, FormValues } from '../types.ts'
import { choices } from './choices.ts'
import { dateRules } from './dateRules.ts'
import { enter } from './enter.ts'
import { publishFieldNames } from './names.ts'

const christmas = new Date(2026, 11, 25, 15, 30)

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  vi.useFakeTimers({ now: christmas })
  // Movements end at once.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  state.widgets = {}
  return () => vi.useRealTimers()
})

const saved = vi.fn((_record: FormValues, _isTyping?: boolean) => true)
let made = 0
/** A form of these fields, with a parent that edits the record and has another one before it. */
function makeForm(fields: FieldDefinition[], record?: FormValues, before?: FormValues): FormWidget {
  const parent: FormParent = {
    getFormData: (offset) => (offset ? before : record) ?? false,
    saveFormData: saved,
  }
  state.widgets = { parent }
  const options: FormOptions = {
    fields: Object.fromEntries(fields.entries()),
    parent: 'parent',
    duplicate: String(made++),
  }
  const form = new forms.FormWidget('Test', options)
  form.panel.show()
  return form
}
const values = (form: FormWidget) => form.getData()

const counting = { type: 'number', name: 'no', option: { autoIncrement: { increment: '2', start: 100 } } }
test.each<[string, FormValues | undefined, FormValues | undefined, string]>([
  ['counts on from the last record', undefined, { no: '41' }, '43'],
  ['drops decimals', undefined, { no: 12.7 }, '14'],
  ['stays empty after a text', undefined, { no: 'many' }, ''],
  ['starts anew', undefined, undefined, '100'],
  ['keeps what is stored', { no: '7' }, { no: 41 }, '7'],
  ['fills a number that was left empty', { no: '' }, { no: 41 }, '43'],
  ['leaves a record alone that knows no number', {}, { no: 41 }, ''],
])('a counting field %s', (_, record, before, first) => {
  expect(values(makeForm([counting], record, before)).no).toBe(first)
})

test('a memory field offers its first texts once, and fills only its own form', () => {
  const field = { type: 'text_mem', name: 'tea', title: 'Tea', option: { mem_preset: ['Assam', 'Sencha'] } }
  const below = makeForm([field])
  const form = makeForm([field])
  expect(dataStores.getDataStore('tea_mem').getCount()).toBe(2)

  form.panel.el.querySelector<HTMLElement>('.form_el_text_mem_button')?.click()
  document.querySelectorAll<HTMLElement>('#AF_valuePicker_form .x-list-row')[1]?.click()
  expect([values(form).tea, values(below).tea]).toEqual(['Sencha', ''])
  expect(saved).toHaveBeenLastCalledWith({ tea: 'Sencha' }, true)
})

const child = [
  { type: '', name: 'now', title: 'Now' },
  { type: '', name: 'once', title: 'Once' },
]
const chosen: [FieldDefinition, FormValues | undefined, FormValues][] = [
  [{ type: 'check', name: 'a' }, { a: null }, { a: null }],
  [{ type: 'check', name: 'a', ticked: true }, undefined, { a: 'a' }],
  [{ type: 'checkGroup', name: 'a', child }, { once: 'once' }, { now: null, once: 'once' }],
  [{ type: 'radioGroup', name: 'a', child }, undefined, { a: [] }],
  [{ type: 'radioGroup', name: 'a', child, default_value: 'now' }, { a: 'once' }, { a: 'once' }],
  [{ type: 'radioGroup', name: 'a', child, default_value: 'now' }, { a: '' }, { a: 'now' }],
  [{ type: 'radioGroup', name: 'a', child, default_value: 'gone' }, undefined, { a: [] }],
  [{ type: 'selectAPI', name: 'a', child }, undefined, { a: 'now' }],
  [{ type: 'slider', name: 'a', option: { min: 1, max: 100 } }, undefined, { a: 1 }],
  [{ type: 'slider', name: 'a', option: { min: '', max: '' }, default_value: '3' }, undefined, { a: 3 }],
  [{ type: 'slider', name: 'a', option: { min: '', max: '10' } }, undefined, { a: 0 }],
  [{ type: 'slider', name: 'a', default_value: '3' }, {}, { a: 1 }],
  [{ type: 'hiddenfield', name: 'a', value: '20' }, {}, { a: '20' }],
]
test.each(chosen)('%o of the record %o', (field, record, expected) => {
  expect(values(makeForm([field], record))).toEqual(expected)
})

test('an address that is not found empties the fields, an unknown postcode leaves them', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ status: 'ZERO_RESULTS', results: [] })))
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const form = makeForm([{ type: 'address', name: 'home' }])
  const [search, address, postcode] = form.fields[0]?.controls as TextField[]
  const leave = async (input: TextField | undefined, text: string) => {
    input?.setValue(text)
    input?.control.dispatchEvent(new Event('change'))
    await vi.advanceTimersByTimeAsync(10)
    expect(alert).toHaveBeenLastCalledWith('', 'Address search returned no results.')
    return values(form)
  }
  address?.setValue('2 Towpath Row')
  expect(await leave(postcode, 'ZZ1')).toMatchObject({ home: '2 Towpath Row', 'home-postcode': 'ZZ1' })
  // The user sees the slip before the answer comes.
  postcode?.control.dispatchEvent(new Event('change'))
  postcode?.setValue('ZZ12')
  await vi.advanceTimersByTimeAsync(10)
  expect(values(form)).toMatchObject({ home: '2 Towpath Row', 'home-postcode': 'ZZ12' })
  expect(await leave(search, 'Nowhere')).toMatchObject({ home: '', 'home-postcode': '' })

  // On a slow line somebody types the address before an answer comes. Many phones find out late where they are, too.
  const located = vi.spyOn(position, 'getLocation').mockReturnValue()
  state.currentPosForDirectory = { lat: 53.96, lon: -1.08 }
  search?.control.dispatchEvent(new Event('change'))
  address?.setValue('2 Towpath Row')
  await vi.advanceTimersByTimeAsync(10)
  expect(values(form).home).toBe('2 Towpath Row')
  for (const typed of ['3 Towpath Row', '3 Towpath Row']) {
    form.panel.el.querySelector<HTMLElement>('.form_addressSearchButton')?.click()
    address?.setValue(typed)
    located.mock.lastCall?.[0]?.()
    await vi.advanceTimersByTimeAsync(10)
    expect(values(form).home).toBe(typed)
  }

  // A new postcode leads to a town, and must not take the house of a record away.
  const town = { status: 'OK', results: [{ formatted_address: 'Ely, UK' }] }
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(town)))
  const stored = makeForm([{ type: 'address', name: 'home' }], { home: '2 Towpath Row' })
  const code = stored.fields[0]?.controls[2] as TextField
  code.setValue('CB7 4AA')
  code.control.dispatchEvent(new Event('change'))
  await vi.advanceTimersByTimeAsync(10)
  expect(values(stored).home).toBe('2 Towpath Row')

  // Leaving a text for the button looks it up, too: where the phone is comes later, and counts.
  const [text] = stored.fields[0]?.controls as TextField[]
  text?.setValue('Ely')
  text?.control.dispatchEvent(new Event('change'))
  stored.panel.el.querySelector<HTMLElement>('.form_addressSearchButton')?.click()
  await vi.advanceTimersByTimeAsync(10)
  Object.assign(town.results[0] ?? {}, { formatted_address: 'Mill Lane, York' })
  located.mock.lastCall?.[0]?.()
  await vi.advanceTimersByTimeAsync(10)
  expect(values(stored).home).toBe('Mill Lane, York')
  const button = stored.panel.el.querySelector<HTMLElement>('.form_addressSearchButton')
  const locate = async (place: string, answer = located.mock.lastCall?.[0]) => {
    Object.assign(town.results[0] ?? {}, { formatted_address: place })
    answer?.()
    await vi.advanceTimersByTimeAsync(10)
    return values(stored).home
  }
  // Of two taps the later one counts: a phone may answer roughly first.
  button?.click()
  const firstAnswer = located.mock.lastCall?.[0]
  button?.click()
  await locate('York', firstAnswer)
  expect(await locate('Mill Lane, York')).toBe('Mill Lane, York')
  // Who searches for a text meanwhile wants that address.
  button?.click()
  Object.assign(town.results[0] ?? {}, { formatted_address: 'Ely, UK' })
  text?.control.dispatchEvent(new Event('change'))
  await vi.advanceTimersByTimeAsync(10)
  expect(await locate('Mill Lane, York')).toBe('Ely, UK')

  // What is typed after a search has begun stays: when its text is taken out again, and when it failed and is touched.
  const fire = (...types: string[]) => types.forEach((type) => text?.control.dispatchEvent(new Event(type)))
  const typed = stored.fields[0]?.controls[1] as TextField
  fire('change')
  typed.setValue('4 Mill Lane')
  code.setValue('CB7 4AA')
  text?.setValue('')
  fire('change')
  await vi.advanceTimersByTimeAsync(10)
  expect(values(stored).home).toBe('4 Mill Lane')
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
  text?.setValue('Ely')
  fire('change')
  await vi.advanceTimersByTimeAsync(10)
  typed.setValue('5 Mill Lane')
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json(town)))
  fire('focus', 'blur')
  await vi.advanceTimersByTimeAsync(10)
  expect(values(stored).home).toBe('5 Mill Lane')
})

test('a record without pictures has no panel for them', () => {
  const panels = [{}, { panelDetails: { data: [] } }].map(
    (option) => makeForm([{ type: 'picturePanel', name: 'a', option }]).fields[0]?.parts.length,
  )
  expect(panels).toEqual([1, 0])
})

test('a form opens whatever its owner has left empty, or named with digits', () => {
  const empty = { title: null, child: null, default_value: null, req: true } as unknown as FieldDefinition
  const child = [null, { name: 'box', title: null }] as unknown as FieldDefinition[]
  const form = makeForm([
    null as never,
    { ...empty, type: 'input', name: 'who' },
    { ...empty, type: 'address', name: 'home' },
    { ...empty, type: 'radioGroup', name: 'pay' },
    { type: 'selectGroup', name: 'size', child },
    { type: 'radioGroup', name: 7, title: 8, default_value: 2, child: [{ name: 2, title: 2 }] } as never,
    { type: 'input', name: 'sum', option: '{"equation":[],"dependency":{"fields":{"a":null}}}' },
  ])
  expect(values(form)).toMatchObject({ who: '', home: '', pay: [], size: 'box', 7: '2', sum: '' })
})

test('a patch may wrap what builds a field', () => {
  publishFieldNames()
  type Build = (this: FormWidget, field: FormField) => Item
  const methods = forms.FormWidget.prototype as unknown as { _field_url: Build }
  const usual = methods._field_url
  methods._field_url = function (field) {
    return Object.assign(usual.call(this, field), { isWrapped: true })
  }
  const [field] = makeForm([{ type: 'url', name: 'a', value: 'b' }]).fields
  expect(field?.control).toMatchObject({ name: 'a', isWrapped: true })
})

const tiles = { style: 'tiles' }
const unreadable: [FieldDefinition, stored: string][] = [
  [{ type: 'selectGroup', name: 'a', child }, 'gone'],
  [{ type: 'selectGroup', name: 'a', child, option: tiles }, 'gone'],
  [{ type: 'radioGroup', name: 'a', child, default_value: 'now' }, 'gone'],
  [{ type: 'selectData', name: 'a', child, option: { store: 'None', textKey: 'b', filter: {} } }, 'gone'],
  [{ type: 'number', name: 'a' }, '12,50'],
  [{ type: 'slider', name: 'a' }, '12'],
  [{ type: 'date', name: 'a' }, 'in spring'],
  [{ type: 'dateGroup', name: 'b', child: [{ type: '', name: 'a' }] }, 'in spring'],
  [{ type: 'timeGroup', name: 'b', child: [{ type: '', name: 'a' }] }, 'at noon'],
  [{ type: 'input', name: 'a' }, 'two\nlines'],
]
test.each(unreadable)('%o keeps "%s" until the user changes it', (field, stored) => {
  const form = makeForm([field], { a: stored })
  form.panel.hide()
  form.panel.show()
  expect(String(values(form).a)).toBe(stored)
  form.fields[0]?.controls[0]?.setValue('')
  expect(values(form).a).not.toBe(stored)
})

test('a choice in place of one that is no longer on offer counts, and the old one is gone', () => {
  const form = makeForm([{ type: 'selectGroup', name: 'a', child }], { a: 'gone' })
  const select = form.panel.el.querySelector('select')
  expect(select?.selectedOptions[0]?.text).toBe('gone')
  if (select) select.selectedIndex = 1
  select?.dispatchEvent(new Event('change', { bubbles: true }))
  expect(values(form).a).toBe('once')
})

test('titles may have entities, formatting and links', () => {
  const price = 'Adult &pound;5'
  const link = 'The <a href="https://wrenfold.example/terms">terms</a>'
  const members = [price, link].map((title, at) => ({ type: '', name: `m${at}`, title }))
  const groups = ['checkGroup', 'radioGroup', 'dateGroup', 'timeGroup'].map((type) => ({
    type,
    name: type,
    child: members,
  }))
  const form = makeForm([
    ...groups,
    { type: 'check', name: 'own', title: link },
    { type: 'selectGroup', name: 'select', child: members },
  ])
  for (const { parts } of form.fields) expect(parts[0]?.el.textContent).toMatch(/£5.*The terms|^The terms/s)
  expect(form.panel.el.querySelectorAll('a')).toHaveLength(5)
})

test('a radio button saves the form and tells its maker; a slider says its value', () => {
  const checkListener = vi.fn()
  const form = makeForm([
    { type: 'radioGroup', name: 'when', title: ' ', child, checkListener },
    { type: 'slider', name: 'miles', title: '?? miles' },
  ])
  form.panel.el.querySelectorAll<HTMLElement>('[type=radio]')[1]?.click()
  expect(checkListener).toHaveBeenCalledWith({ value: 'once' })
  expect(saved).toHaveBeenLastCalledWith({ when: 'once', miles: 1 }, false)

  const slider = form.panel.el.querySelector<HTMLInputElement>('[type=range]')
  if (slider) slider.value = '4'
  slider?.dispatchEvent(new Event('input'))
  expect(slider?.parentElement?.textContent).toContain('4 miles')
})

test('tiles mirror their select: a tap chooses, a reset and new options show at once', () => {
  const form = makeForm([
    { type: 'selectGroup', name: 'when', title: 'When', child, option: { style: 'tiles' } },
  ])
  const tiles = () => [...form.panel.el.querySelectorAll<HTMLElement>('.tile_container button')]
  const selected = () =>
    tiles().flatMap((tile) => (tile.getAttribute('aria-pressed') === 'true' ? tile.textContent?.trim() : []))
  tiles()[1]?.click()
  expect([selected(), values(form).when]).toEqual([['Once'], 'once'])
  form.reset()
  expect([selected(), values(form).when]).toEqual([['Now'], 'now'])
  ;(form.getField('when')?.control as SelectField).setOptions([{ value: 'x', text: 'Later' }])
  expect(selected()).toEqual(['Later'])
})

test.each([
  [3, 1, ['1']],
  [0, 2, ['0', '1', '2']],
])('numbers from %i to %i', (least, most, names) => {
  expect(choices.ofNumbers(least, most).map(({ name }) => name)).toEqual(names)
})

const date = (name: string, dateOption: object) => ({
  type: '',
  name,
  title: name,
  option: JSON.stringify({ dateOption }),
})
const stay: FieldDefinition = {
  type: 'dateGroup',
  name: 'stay',
  child: [
    date('start', { defaultValue: { date: 'now' } }),
    date('end', {
      defaultValue: { relativeDatePicker: 'start', modifier: '+1 day' },
      conditions: [{ against: { type: 'field', value: 'start' }, condition: '=after', action: 'Too early' }],
    }),
  ],
}

/** Opens the wheels of a date, turns them and taps Done. */
function pick(form: FormWidget, name: string, columns: Record<string, number>): Record<string, unknown> {
  form.panel.el.querySelector<HTMLElement>(`button[name=${name}]`)?.click()
  const picker = allPanels().findLast((panel) => panel instanceof Picker) as Picker
  const start = picker.getValue()
  picker.setValue(columns)
  picker.done()
  return start
}

test('a date that breaks its condition goes back to its first one, and each choice is saved', () => {
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const form = makeForm([stay])
  expect(values(form)).toEqual({ start: 'Fri Dec 25 2026', end: 'Sat Dec 26 2026' })
  pick(form, 'start', { day: 28 })
  expect(alert).toHaveBeenCalledExactlyOnceWith('Warning', 'Too early')
  expect(saved).toHaveBeenLastCalledWith({ start: 'Mon Dec 28 2026', end: 'Tue Dec 29 2026' }, true)
  form.reset()
  expect(values(form)).toEqual({ start: 'Fri Dec 25 2026', end: 'Sat Dec 26 2026' })

  // Where nothing is saved by itself, "Cancel" leaves the record as it was.
  const patient = new forms.FormWidget('Patient', { fields: { 1: stay }, parent: 'parent', autosave: false })
  patient.panel.show()
  saved.mockClear()
  pick(patient, 'start', { day: 28 })
  expect(values(patient).start).toBe('Mon Dec 28 2026')
  expect(saved).not.toHaveBeenCalled()
})

test('the dates of a record stay, and only empty ones get their first', () => {
  const record = { start: 'Tue Mar 03 2026', end: '' }
  expect(values(makeForm([stay], record))).toEqual({ start: record.start, end: 'Wed Mar 04 2026' })
})

test('a form that was left open asks for the dates of today, unless it was begun or has a record', () => {
  const form = new forms.FormWidget('Room', {
    fields: { 1: stay, 2: { type: 'input', name: 'guest' }, 3: { type: 'subform', name: 'guests' } },
  })
  const record = makeForm([stay], { start: 'Tue Mar 03 2026', end: 'Wed Mar 04 2026' })
  const wakeUp = (day: number, event = 'visibilitychange') => {
    vi.setSystemTime(new Date(2026, 11, day, 9))
    document.dispatchEvent(new Event(event))
    return values(form)
  }
  expect(wakeUp(28)).toMatchObject({ start: 'Mon Dec 28 2026', end: 'Tue Dec 29 2026' })
  const guest = form.getField('guest')?.control as TextField
  enter(guest, 'Ann')
  expect(wakeUp(30)).toMatchObject({ start: 'Mon Dec 28 2026', end: 'Tue Dec 29 2026', guest: 'Ann' })
  form.reset()
  expect(wakeUp(31, 'pointerdown')).toMatchObject({ start: 'Thu Dec 31 2026', end: 'Fri Jan 01 2027' })
  form.openSubform = form.getField('guests')
  form.saveFormData({ name: 'Bea' })
  expect(wakeUp(32)).toMatchObject({ start: 'Thu Dec 31 2026', end: 'Fri Jan 01 2027' })
  expect(values(record)).toEqual({ start: 'Tue Mar 03 2026', end: 'Wed Mar 04 2026' })
})

test('a single date opens at today, a time where the last one was left', () => {
  const form = makeForm(
    [
      { type: 'date', name: 'birthday', title: 'Birthday' },
      { type: 'timeGroup', name: 'times', child: [date('from', {}), date('to', {})] },
    ],
    { birthday: 'Tue Mar 03 1987' },
  )
  expect(pick(form, 'birthday', { day: 24 })).toMatchObject({ day: 25, month: 12, year: 2026 })
  expect(pick(form, 'from', { hour: 9, minute: 5 })).toMatchObject({ hour: 0, minute: 0 })
  expect(pick(form, 'to', {})).toMatchObject({ hour: 9, minute: 5 })
  expect(values(form)).toEqual({ birthday: 'Thu Dec 24 2026', from: '09:05', to: '09:05' })
})

const on = (name: string, defaultValue?: object, chosen?: Date) => ({ name, rule: { defaultValue }, chosen })
const firsts: [string, Parameters<typeof dateRules.defaultOf>[0], string | undefined][] = [
  ['no rule', [on('a')], undefined],
  ['no date', [on('a', { date: 'soon' })], undefined],
  ['overflow', [on('a', { date: '2026-01-31', modifier: '+1 month' })], 'Tue Mar 03 2026'],
  ['an unknown unit', [on('a', { date: '2026-01-31', modifier: '+1 days' })], 'Sat Jan 31 2026'],
  ['no shift', [on('a', { date: '2026-01-31', modifier: 'later' })], 'Sat Jan 31 2026'],
  ['a date without a rule', [on('a', { relativeDatePicker: 'b' }), on('b', undefined, christmas)], undefined],
  [
    'a circle',
    [
      on('a', { relativeDatePicker: 'b' }),
      on('b', { relativeDatePicker: 'c' }),
      on('c', { relativeDatePicker: 'b' }),
    ],
    undefined,
  ],
]
test.each(firsts)('the first date by a rule with %s', (_, group, expected) => {
  expect(dateRules.defaultOf(group, 'a')?.toDateString()).toBe(expected)
})

test('a year that "now" has passed leaves years to choose from', () => {
  const limits = { min: '2025-01-01', max: '2026-12-31' }
  expect(dateRules.limits({ yearFrom: 'now', yearTo: '2025' })).toEqual(limits)
  expect(dateRules.limits({ yearFrom: 'now' })).toEqual({ min: '2026-01-01', max: undefined })
})

test('a form that stays open over New Year offers the days of the new one', () => {
  const form = makeForm([{ type: 'dateGroup', child: [date('day', { yearFrom: 'now', yearTo: 'now' })] }])
  vi.setSystemTime(new Date(2027, 0, 2))
  pick(form, 'day', { year: 2027, month: 1, day: 5 })
  expect(values(form)).toEqual({ day: 'Tue Jan 05 2027' })
})

test.each([
  ['before', [true, false, false]],
  ['=before', [true, true, false]],
  ['after', [false, false, true]],
  ['=after', [false, true, true]],
  ['near', [true, true, true]],
])('%s', (condition, expected) => {
  const days = [24, 25, 26].map((day) => new Date(2026, 11, day))
  expect(days.map((day) => dateRules.isMet(day, condition, new Date(2026, 11, 25)))).toEqual(expected)
})
