import type { Reaction } from './bindings.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { isEmpty } from './sending/required.ts'
import { typedValues } from './typedValues.ts'

/** Fields that are there, or keep their value, only while others have one. */
export const dependencies = {
  check(form: FormWidget, field: FormField, isChange = true): void {
    const rule = field.option.dependency
    if (!rule) return
    if (rule.resetOnChange && isChange) field.setValue()
    const values = typedValues.resolveAll(form, rule.fields)
    const isMet = values !== false && !Object.values(values).some((value) => value !== 0 && isEmpty(value))
    if (!isMet && rule.reset) field.setValue()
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
