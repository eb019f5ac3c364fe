import { isRecord } from '../../core/isRecord.ts'
import { TextField, type TextFieldConfig } from '../../screen/fields.ts'
import type { FieldType } from '../fieldTypes.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { HiddenField } from '../hiddenField.ts'
import { memoryStoreOf, withMemory } from './memory.ts'

/** Fields for typing, and the one that nobody sees. Those that end in "_mem" offer what was entered before. */
export const textFields: Record<string, FieldType> = {
  input: typed('text'),
  password: typed('password'),
  number: typed('number'),
  email: typed('email'),
  url: typed('url'),
  textarea: typed('multiline'),
  text_mem: typed('text'),
  number_mem: typed('number'),
  email_mem: typed('email'),
  url_mem: typed('url'),
  hiddenfield: {
    // Nobody could enter what a record lacks because its form had no such field yet.
    build: (field, form) =>
      new HiddenField({ name: field.name, value: firstValue(field, form) ?? field.definition.value }),
  },
}

function typed(type: TextFieldConfig['type']): FieldType {
  return {
    autosave: 'state',
    build(field, form) {
      const { default_value: placeholder, maxLength, disabled } = field.definition
      const value = String(firstValue(field, form) ?? '')
      const input = new TextField({
        name: field.name,
        label: field.label,
        type: typeFor(value, type),
        value,
        placeholder: String(placeholder ?? ''),
        maxLength: Number(maxLength) || undefined,
        disabled: disabled === true,
      })
      if (input.control instanceof HTMLTextAreaElement) input.control.rows = 4
      // The number pad of iPhones has no minus, and a freezer needs one.
      input.control.removeAttribute('inputmode')
      return memoryStoreOf(field) ? withMemory(input, field) : input
    },
  }
}

/** A control that can hold the stored text: browsers empty numbers that they can't read, and join lines. */
function typeFor(value: string, type: TextFieldConfig['type']): TextFieldConfig['type'] {
  if (value.includes('\n')) return 'multiline'
  return type === 'number' && !/^(-?(\d*\.)?\d+)?$/.test(value) ? 'text' : type
}

/** What a field starts with. A record that knows nothing of it leaves it empty. */
function firstValue({ name, option, definition }: FormField, form: FormWidget): unknown {
  const stored = form.record ? form.record[name] : ''
  if (stored !== '') return stored
  const number = isRecord(option.autoIncrement) ? nextNumber(name, option.autoIncrement, form) : ''
  return number || definition.value
}

/** Counts on from the record before this one. */
function nextNumber(name: string, { increment, start }: Record<string, unknown>, form: FormWidget): string {
  const before = form.parent?.getFormData?.(-1)
  if (!before) return String(start ?? '')
  const last = before[name]
  const number = last === '' || last == null ? NaN : Number(last)
  return Number.isNaN(number) ? '' : String(Math.trunc(number) + (Math.trunc(Number(increment)) || 1))
}
