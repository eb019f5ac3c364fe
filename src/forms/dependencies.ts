import type { Reaction } from './bindings.ts'
import { equations } from './equations.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { isEmpty } from './sending/required.ts'
import { typedValues } from './typedValues.ts'

/** Fields that are there, or keep their value, only while others have one. */
export const dependencies = {
  check(form: FormWidget, field: FormField, isChange = true): void {
    const rule = field.option.dependency
    if (!rule) return
    const values = typedValues.resolveAll(form, rule.fields)
    // A list inside tells that it has closed, also when nothing in it is new.
    const before = field.heard
    field.heard = JSON.stringify(values)
    isChange &&= field.heard !== before
    // A group has no value of its own: the dates in it stay.
    if (rule.resetOnChange && isChange) field.setValue()
    const isMet = values !== false && !Object.values(values).some((value) => value !== 0 && isEmpty(value))
    // A look takes nothing away: neither what was entered, nor what is in a record that is older than the rule.
    const isStored = () => Object.keys(field.read()).some((name) => !isEmpty(form.record?.[name]))
    if (!isMet && rule.reset && (isChange || !(form.isBegun || isStored()))) {
      field.clear()
      field.emptied = JSON.stringify(field.read())
    } else if (isMet && field.emptied) {
      // It comes back with its first value, unless it has got another one meanwhile.
      if (field.emptied === JSON.stringify(field.read())) field.change(() => field.reset())
      field.emptied = undefined
      equations.calculate(form, field)
    }
    if (rule.display === 'hidden') field.setHidden(!isMet)
  },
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
