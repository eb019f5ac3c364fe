import { TextField, type TextFieldConfig } from '../../screen/fields.ts'
import type { FieldType } from '../fieldTypes.ts'
import { HiddenField } from '../hiddenField.ts'

/** Fields for typing, and the one that nobody sees. */
export const textFields: Record<string, FieldType> = {
  input: typed('text'),
  password: typed('password'),
  number: typed('number'),
  email: typed('email'),
  url: typed('url'),
  textarea: typed('multiline'),
  hiddenfield: {
    build: ({ name, definition }, form) =>
      new HiddenField({ name, value: form.record ? form.record[name] : definition.value }),
  },
}

function typed(type: TextFieldConfig['type']): FieldType {
  return {
    autosave: 'state',
    build({ name, label, definition }, form) {
      const { default_value: placeholder, maxLength, disabled, value } = definition
      return new TextField({
        name,
        label,
        type,
        value: String((form.record ? form.record[name] : value) ?? ''),
        placeholder: String(placeholder ?? ''),
        maxLength: Number(maxLength) || undefined,
        disabled: disabled === true,
      })
    },
  }
}
