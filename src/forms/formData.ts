import type { FormWidget } from './form.ts'
import type { FormValues } from './types.ts'

/** What a form holds, and how it reaches the record list or form that it belongs to. */
export const formData = {
  /** A copy of all values by field name. A subform's parent adds its own under "__parent". */
  gather(form: FormWidget): FormValues {
    const values = structuredClone(
      Object.assign({}, ...form.fields.map((field) => field.read())) as FormValues,
    )
    const parent = form.parent?.getData?.()
    return parent ? { ...values, __parent: parent } : values
  },

  save(form: FormWidget, stateOnly = false): FormValues | false {
    const { __parent, ...data } = formData.gather(form)
    return form.parent?.saveFormData?.(data, stateOnly) !== false && data
  },
}
