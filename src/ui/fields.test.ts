import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { CheckField, Form, TextField } from '../screen/fields.ts'
import { RadioField, SegmentedButton } from '../screen/choiceFields.ts'
import { Component } from '../screen/index.ts'
import type { Picker } from '../screen/picker.ts'
import { componentAt } from '../screen/component.ts'
import { DateField, TimeField } from './dateFields.ts'
import { dates } from './dates.ts'
import { localiseText } from './localiseText.ts'
import { submitButton } from './submitButton.ts'

beforeEach(() => {
  document.body.replaceChildren()
  // Movements end at once.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  state.json_AboutInfo = { app_timezone: 'Europe/Paris' }
  localiseText.setCountry('GB')
  dates.setTimeFormat('HH:mm')
})

const sizes = [
  { value: 1, text: 'Small' },
  { value: 2, text: 'Large' },
]
const errorOf = (field: Component) => field.el.querySelector('.x-field-error')?.textContent

test('a form says what is wrong, goes to the first wrong field, and forgets it once mended', () => {
  const name = new TextField({ name: 'name', label: 'Name', required: true, value: ' ' })
  const email = new TextField({
    name: 'email',
    label: 'E-mail',
    check: (value) => (value.includes('@') ? undefined : 'No e-mail address'),
  })
  const hidden = new TextField({ name: 'hidden', required: true, hidden: true })
  const off = new TextField({ name: 'off', required: true, disabled: true })
  const terms = new CheckField({ name: 'terms', label: 'Terms', required: true, value: true })
  const form = new Form({ fullscreen: true, items: [terms, { items: [name, email] }, hidden, off] }).show()

  expect(form.check()).toBe(false)
  expect([terms, name, email, hidden, off].map(errorOf)).toEqual([
    '',
    'Please fill in this field',
    'No e-mail address',
    '',
    '',
  ])
  expect(document.activeElement).toBe(name.control)
  expect(name.control.getAttribute('aria-invalid')).toBe('true')
  expect(document.getElementById(name.control.getAttribute('aria-describedby') ?? '')?.textContent).toBe(
    'Please fill in this field',
  )

  name.control.value = 'Ann'
  name.control.dispatchEvent(new Event('input'))
  expect(errorOf(name)).toBe('')
  email.setValue('ann@host')
  expect(errorOf(email)).toBe('')
  expect(form.check()).toBe(true)
})

test('a submit button checks the form and sends once at a time', async () => {
  let end = () => {}
  const send = vi.fn(() => new Promise<void>((done) => (end = done)))
  const name = new TextField({ name: 'name', required: true })
  const form = new Form({ items: [name] })
  const submit = submitButton({ text: 'Book', form, send })
  submit.tap()
  expect(send).not.toHaveBeenCalled()
  name.setValue('Ann')
  submit.tap()
  submit.tap()
  form.fire('submit', form, form.getValues())
  expect(send).toHaveBeenCalledTimes(1)
  expect(submit.el.getAttribute('aria-disabled')).toBe('true')
  end()
  await vi.waitFor(() => expect(submit.el.getAttribute('aria-disabled')).toBe('false'))
  submit.tap()
  expect(send).toHaveBeenCalledTimes(2)
})

test('options in sight: one is chosen, and it is reported', () => {
  const changed = vi.fn()
  const config = {
    name: 'size',
    options: sizes,
    listeners: { change: (_: unknown, value: unknown) => changed(value) },
  }
  const radio = new RadioField(config)
  const buttons = new SegmentedButton({ ...config, value: '1' })
  expect([radio.getValue(), buttons.getValue()]).toEqual([null, 1])
  document.body.append(radio.el, buttons.el)
  for (const field of [radio, buttons]) field.el.querySelectorAll('input')[1]?.click()
  expect([radio.getValue(), buttons.getValue()]).toEqual([2, 2])
  expect(changed.mock.calls).toEqual([[2], [2]])
  expect(buttons.el.querySelectorAll('.x-button-pressed')).toHaveLength(1)
  expect(buttons.el.querySelector('.x-button-pressed')?.textContent).toBe('Large')
})

/** Opens the field's picker, turns its wheels, and taps Done. */
function choose(field: DateField | TimeField, columns: Record<string, number>) {
  field.open()
  const picker = componentAt(document.querySelector('.x-picker')) as Picker
  const before = picker.getValue()
  picker.setValue(columns)
  picker.done()
  return before
}

test('a day is one that exists and may be chosen, written as the country does', () => {
  const day = new DateField({ name: 'day', min: '2026-02-10', max: '2027-06-30', value: '2026-03-31' })
  expect(day.control.textContent).toBe('31 March 2026')
  expect(choose(day, { month: 2 })).toEqual({ day: 31, month: 3, year: 2026 })
  expect(day.getValue()).toBe('2026-02-28')
  choose(day, { day: 1 })
  expect(day.getValue()).toBe('2026-02-10')
  localiseText.setCountry('US')
  day.reset()
  expect(day.control.textContent).toBe('March 31, 2026')
  expect(Object.keys(choose(day, {}))).toEqual(['month', 'day', 'year'])
})

test.each([
  ['HH:mm', '18:30', { hour: 18, minute: 30 }, { hour: 0 }, '00:30'],
  ['h:mm A', '6:30 PM', { hour: 6, minute: 30, half: 12 }, { hour: 0, half: 0 }, '00:30'],
  ['h:mm A', '6:30 PM', { hour: 6, minute: 30, half: 12 }, { hour: 0 }, '12:30'],
])('a time is chosen on the clock of the app (%s)', (clock, text, before, columns, after) => {
  dates.setTimeFormat(clock)
  const time = new TimeField({ name: 'time', value: '18:30', step: 15 })
  expect(time.control.textContent).toBe(text)
  expect(choose(time, columns)).toEqual(before)
  expect(time.getValue()).toBe(after)
})
