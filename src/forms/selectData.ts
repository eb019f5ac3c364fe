import { dataStores } from '../core/dataStores.ts'
import { isRecord } from '../core/isRecord.ts'
import { SelectField, type SelectOption } from '../screen/fields.ts'
import type { Reaction } from './bindings.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { typedValues } from './typedValues.ts'
import type { FormValues } from './types.ts'
import type { TypedValues } from './valueTypes.ts'

/** What the `option` of such a field says. */
interface StoredOptions {
  /** The name of a local data store. */
  store?: string
  textKey?: string
  /** The text itself when missing. */
  valueKey?: string
  /** Only the records whose members equal these values. */
  filter?: TypedValues
}

/** Those that have got their options before. The others still have to show the value of their record. */
const filled = new WeakSet<FormField>()

/** Selects whose options are the records of a data store, chosen by the values of other fields. */
export const selectData = {
  reload(form: FormWidget, field: FormField, isChange = true): void {
    const { control } = field
    if (!(control instanceof SelectField)) return
    const rule = field.option as StoredOptions
    const options = optionsFrom(rule, typedValues.resolveAll(form, rule.filter) || {})
    const stored = form.record?.[field.name] as SelectOption['value'] | undefined
    const value = (!filled.has(field) && stored) || control.getValue()
    filled.add(field)
    const wanted = [value, shownText(control)].map(String)
    const kept = wanted.find((one) => options.some((option) => String(option.value) === one))
    // What a record holds stays until the user changes something.
    const first = !isChange && stored === value ? stored : undefined
    refill(form, field, options.length > 0 ? options : [{ text: '', value: '' }], kept ?? first)
  },
}

export function optionsOf(form: FormWidget, field: FormField): Reaction | undefined {
  const { filter } = field.option as StoredOptions
  if (field.definition.type !== 'selectData' || !filter) return undefined
  return {
    reads: typedValues.fieldsIn(filter),
    react: (isChange) => selectData.reload(form, field, isChange),
  }
}

/** Gives a select other options and chooses the one with that value, else the first. */
export function refill(
  form: FormWidget,
  field: FormField,
  options: readonly SelectOption[],
  value: SelectOption['value'] | undefined,
): void {
  const { control } = field
  if (!(control instanceof SelectField)) return
  const before = control.getValue()
  control.setOptions(options)
  control.setValue(value ?? null)
  if (control.getValue() !== before) form.changed(field)
}

export function shownText(control: SelectField): string | undefined {
  return control.options.find(({ value }) => value === control.getValue())?.text
}

function optionsFrom({ store = '', textKey = '', valueKey = textKey }: StoredOptions, filter: FormValues) {
  const options = new Map<SelectOption['value'], SelectOption>()
  for (const { item } of dataStores.getDataStore(store).all()) {
    if (!isRecord(item) || !Object.entries(filter).every(([name, value]) => item[name] === value)) continue
    const found = item[valueKey]
    // A number stays one: other lists may be filtered by it.
    const value = typeof found === 'number' ? found : String(found ?? '')
    if (!options.has(value)) options.set(value, { text: String(item[textKey] ?? ''), value })
  }
  return [...options.values()]
}
