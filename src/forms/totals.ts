import { withoutDust } from '../core/evaluator.ts'
import { isRecord } from '../core/isRecord.ts'
import { readAmount } from '../core/prices.ts'
import { TextField } from '../screen/fields.ts'
import type { Reaction } from './bindings.ts'
import type { FieldType } from './fieldTypes.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { subforms } from './subforms.ts'

/** What a total shows. Its `default_value` names the subform, and the field to add up: "Dishes::Price". */
export const totals = {
  count(form: FormWidget, key: string): number {
    return subforms.recordsOf(form, key).length
  },

  /** Adds up the first number in each value: 1250 for "1,250.00 EUR", -5 for "-£5", nothing for a text without one. */
  sum(form: FormWidget, keyAndField: string): number {
    const [key = '', name] = keyAndField.split('::')
    if (name === undefined) return 0
    const total = subforms
      .recordsOf(form, key)
      .map(({ item }) => (isRecord(item) ? String(item[name] ?? '') : ''))
      .reduce((sum, text) => sum + firstNumber(text), 0)
    return withoutDust(total)
  },
}

/** A dash behind a letter or a digit is no minus: "A-5". */
function firstNumber(text: string): number {
  const [, minus, amount] =
    /((?:^|[\s\p{Sc}])-[\s\p{Sc}]?)?(\.?\d(?:(?:[\d.,]|[\s'’](?=\d{3}(?!\d)))*\d)?)/u.exec(text) ?? []
  return (minus ? -1 : 1) * (readAmount(amount) ?? 0)
}

const kinds: Partial<Record<string, (form: FormWidget, from: string) => number>> = {
  total_count: (form, from) => totals.count(form, from),
  total_sum: (form, from) => totals.sum(form, from),
}

/** Fields that show a total over the records of a subform. */
export const totalFields: Record<string, FieldType> = Object.fromEntries(
  Object.keys(kinds).map((type) => [type, { build: readOnlyInput }]),
)

export function totalOf(form: FormWidget, field: FormField): Reaction | undefined {
  const { type, default_value: from } = field.definition
  const calculate = kinds[type]
  if (!calculate) return undefined
  const [key = ''] = String(from ?? '').split('::')
  return {
    reads: form.fields.filter(({ name }) => subforms.keyOf(name) === key).map(({ name }) => name),
    react: () => field.setValue(String(calculate(form, String(from ?? '')))),
    calculates: true,
  }
}

function readOnlyInput({ name, label }: FormField): TextField {
  const input = new TextField({ name, label, readOnly: true })
  input.control.id = name
  return input
}
