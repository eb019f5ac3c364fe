import { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { fieldFamilies } from '../fieldTypes.ts'
import { addMethods } from '../../core/publishedMethods.ts'

/** What patches find of the types of fields: the method `_field_email` makes what a field of the type "email" draws. */
export function publishFieldNames(): void {
  for (const family of fieldFamilies()) {
    for (const [name, type] of Object.entries(family)) {
      const builder = {
        get build() {
          return (form: FormWidget, field: FormField) => type.build(field, form)
        },
        set build(build) {
          type.build = (field, form) => build(form, field)
        },
      }
      addMethods(FormWidget, builder, { [`_field_${name}`]: 'build' })
    }
  }
}
