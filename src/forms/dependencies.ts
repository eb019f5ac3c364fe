import type { Reaction } from './bindings.ts'
import { equations } from './equations.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { isEmpty } from './sending/required.ts'
import { typedValues } from './typedValues.ts'
import type { FormValues } from './types.ts'

/** Fields that are there, or keep their value, only while others have one. */
export const dependencies = {
  check(form: FormWidget, field: FormField, isChange = true): void {
    const rule = field.option.dependency
    if (!rule) return
    const values = typedValues.resolveAll(form, rule.fields)
    const isNews = noteValues(field, values) && isChange
    // A group has no value of its own: the dates in it stay.
    if (rule.resetOnChange && isNews) field.setValue()
    const isMet = values !== false && !Object.values(values).some((value) => value !== 0 && isEmpty(value))
    if (isMet) giveBack(form, field)
    else if (rule.reset && (isNews || isUntouched(form, field))) field.clear()
    if (rule.display === 'hidden') field.setHidden(!isMet)
  },
}

/** Notes what the field depends on, and whether that is new: a list inside tells that it has closed in any case. */
function noteValues(field: FormField, values: FormValues | false): boolean {
  const before = field.heard
  field.heard = JSON.stringify(values)
  return field.heard !== before
}

/** A look takes nothing away: neither what was entered, nor what is in a record that is older than the rule. */
function isUntouched(form: FormWidget, field: FormField): boolean {
  return !form.isBegun && Object.keys(field.read()).every((name) => isEmpty(form.record?.[name]))
}

/** What was emptied comes back with its first value, unless it has got another one meanwhile. */
function giveBack(form: FormWidget, field: FormField): void {
  const { emptied } = field
  if (!emptied) return
  field.change(() => {
    field.emptied = undefined
    if (emptied === JSON.stringify(field.read())) field.reset()
  })
  equations.calculate(form, field)
}

export function dependencyOf(form: FormWidget, field: FormField): Reaction | undefined {
  const rule = field.option.dependency
  if (!rule) return undefined
  return {
    reads: typedValues.fieldsIn(rule.fields),
    react: (isChange) => dependencies.check(form, field, isChange),
    clears: true,
  }
}
