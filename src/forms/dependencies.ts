import type { Reaction } from './bindings.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { typedValues } from './typedValues.ts'

/** A field that is there, or keeps its value, only while others have one. */
export function dependencyOf(form: FormWidget, field: FormField): Reaction | undefined {
  const rule = field.option.dependency
  if (!rule) return undefined
  return {
    reads: typedValues.fieldsIn(rule.fields),
    react() {
      if (rule.resetOnChange) field.setValue()
      const values = typedValues.resolveAll(form, rule.fields)
      const isMet = values !== false && !Object.values(values).includes('')
      if (!isMet && rule.reset) field.setValue()
      if (rule.display === 'hidden') field.setHidden(!isMet)
    },
  }
}
