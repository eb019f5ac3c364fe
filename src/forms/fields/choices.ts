import { CheckField, SelectField } from '../../screen/fields.ts'
import type { FieldType } from '../fieldTypes.ts'

/** Fields for choosing. */
export const choiceFields: Record<string, FieldType> = {
  check: {
    autosave: 'all',
    build: ({ name, label, definition }, form) =>
      new CheckField({
        name,
        label,
        value: Boolean(form.record?.[name]) || definition.ticked === true,
        listeners: {
          change: (_: CheckField, isTicked: boolean) =>
            definition.listeners?.[isTicked ? 'check' : 'uncheck']?.(),
        },
      }),
    read: ({ name, control }) => ({ [name]: control?.getValue() ? name : null }),
    write: ({ control }, value) => control?.setValue(Boolean(value)),
  },
  selectGroup: {
    autosave: 'all',
    build: ({ name, label, definition }, form) =>
      new SelectField({
        name,
        label,
        options: (definition.child ?? []).map((child) => ({
          value: child.name ?? '',
          text: child.title ?? '',
        })),
        value: form.record?.[name] as string | undefined,
      }),
  },
}
