import type { Field } from '../../screen/fields.ts'

/** Puts a value into a control as if the user had entered it there. */
export function enter<Value>(control: Field<Value>, value: Value): void {
  control.setValue(value)
  control.control.dispatchEvent(new Event('input', { bubbles: true }))
}
