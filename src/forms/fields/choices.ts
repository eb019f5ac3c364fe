import { RadioField } from '../../screen/choiceFields.ts'
import { CheckField, type SelectField } from '../../screen/fields.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import type { FieldType } from '../fieldTypes.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { plainTitle } from '../plainTitle.ts'
import type { FieldDefinition, FormValues } from '../types.ts'
import { RecordSelect } from './recordSelect.ts'
import { SliderField } from './sliderField.ts'
import { TilesField } from './tilesField.ts'

/** Lists of choices, and selects that show theirs as tiles. */
export const choices = {
  /** One choice for each whole number from the least to the most. */
  ofNumbers(least: number, most: number): FieldDefinition[] {
    const first = Math.min(least, most)
    return Array.from({ length: most - first + 1 }, (_, position) => {
      const number = first + position
      const text = String(number)
      return { type: 'select', name: text, title: text, order: number, value: number, req: false }
    })
  },

  drawTiles(_form: unknown, select: SelectField): void {
    if (select instanceof TilesField) select.drawTiles()
  },
}

const select: FieldType = {
  autosave: 'all',
  build({ name, label, option, definition }, form) {
    const Control = option.style === 'tiles' ? TilesField : RecordSelect
    return new Control({
      name,
      label,
      options: definition.child.map(({ name, title }) => ({ value: name, text: plainTitle(title) })),
      value: form.record?.[name] as string | undefined,
    })
  },
}

/** Fields for choosing. */
export const choiceFields: Record<string, FieldType> = {
  check: {
    autosave: 'all',
    build: ({ name, label, definition }, form) =>
      new CheckField({
        name,
        label,
        value: wasTicked(name, form) || definition.ticked === true,
        listeners: {
          change: (_: CheckField, isTicked: boolean) =>
            definition.listeners?.[isTicked ? 'check' : 'uncheck']?.(),
        },
      }),
    read: readTicks,
    write: ({ control }, value) => control?.setValue(Boolean(value)),
  },

  checkGroup: {
    isGroup: true,
    autosave: 'all',
    build: ({ definition }, form) =>
      definition.child.map(
        ({ name, title }) => new CheckField({ name, label: plainTitle(title), value: wasTicked(name, form) }),
      ),
    read: readTicks,
  },

  radioGroup: {
    isGroup: true,
    autosave: 'all',
    build({ name, definition }, form) {
      const { child, default_value: first, checkListener } = definition
      const stored = String(form.record?.[name] ?? '')
      const isOnOffer = child.some((choice) => choice.name === String(first))
      return new RadioField({
        name,
        options: child.map((choice) => ({ value: choice.name, text: ownerHtml(choice.title) })),
        value: stored || (isOnOffer ? (first as string) : undefined),
        listeners: { change: (_: RadioField, value: string) => checkListener?.({ value }) },
      })
    },
    read: ({ name, control }) => ({ [name]: control?.getValue() ?? [] }),
  },

  selectGroup: select,
  selectAPI: select,
  selectData: select,

  slider: {
    build({ name, label, option, definition }, form) {
      const first = form.record ? form.record[name] : definition.default_value
      // The owner may have left them empty: the least is 0 then.
      const min = Number(option.min ?? 1)
      const max = Number(toNumber(option.max) ?? 5)
      return new SliderField({ name, label, min, max, value: toNumber(first) })
    },
    write: ({ control }, value) => control?.setValue(toNumber(value)),
  },
}

/** A text that is no number stays one. */
function toNumber(value: unknown): number | string | undefined {
  if (value === '' || value == null) return undefined
  return Number.isNaN(Number(value)) ? String(value) : Number(value)
}

/** Whether the record has this box ticked: boxes that share a name have a list with a place for each. */
function wasTicked(name: string, { record, fields }: FormWidget): boolean {
  const stored = record?.[name]
  if (!Array.isArray(stored)) return Boolean(stored)
  const before = fields.flatMap(({ controls }) => controls).filter((control) => control.name === name)
  return Boolean(stored[before.length])
}

/** A ticked box gives its own name. */
function readTicks({ controls }: FormField): FormValues {
  return Object.fromEntries(
    controls.map((control) => [control.name, control.getValue() ? control.name : null]),
  )
}
