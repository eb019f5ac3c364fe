import { dataStores } from '../core/dataStores.ts'
import { CheckField, closeKeyboard, TextField } from '../screen/fields.ts'
import { memoryStoreOf } from './fields/memory.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import type { FormValues } from './types.ts'

/** What a form holds, and how it reaches the record list or form that it belongs to. */
export const formData = {
  /** A copy of all values by field name. A subform's parent adds its own under "__parent". */
  gather(form: FormWidget): FormValues {
    const values = structuredClone(
      Object.assign({}, ...form.fields.map((field) => field.read())) as FormValues,
    )
    for (const [name, ticks] of Object.entries(sharedTicks(form))) values[name] = ticks.filter(Boolean)
    const parent = form.parent?.getData?.()
    return parent ? { ...values, __parent: parent } : values
  },

  /** Hands the data to the parent, and remembers what memory fields hold unless the user is still typing. */
  save(form: FormWidget, isTyping = false): FormValues | false {
    const { __parent, ...entered } = formData.gather(form)
    // The form may lack some fields of the record: the owner has taken them away, or another list shares the store.
    const data: FormValues = { ...form.record, ...entered, ...sharedTicks(form) }
    // By now its parent may be editing another record.
    if (form.hasLeft) return data
    // What the browser can't read as a number leaves the one that was there.
    for (const { name, control } of form.fields) {
      if (control instanceof TextField && control.control.validity.badInput) {
        data[name] = form.record?.[name] ?? ''
      }
    }
    if (form.parent?.saveFormData?.(data, isTyping) === false) return false
    if (!isTyping) form.fields.forEach(remember)
    return data
  },

  /** Deletes the record that the form edits, and closes it. */
  remove(form: FormWidget): void {
    closeKeyboard()
    // A new record must be there to be deleted. If there is no room for it, it needs no deleting.
    formData.save(form, true)
    form.parent?.deleteItem?.()
    form.close()
  },
}

/**
 * Boxes may share a name, such as "morning" under each day. Its value is the list of the ticked ones; a stored record also
 * has null for the others, so that each box finds its own.
 */
function sharedTicks({ fields }: FormWidget): Record<string, (string | null)[]> {
  const ticks: Record<string, (string | null)[]> = {}
  for (const control of fields.flatMap(({ controls }) => controls)) {
    if (control instanceof CheckField)
      (ticks[control.name] ??= []).push(control.getValue() ? control.name : null)
  }
  return Object.fromEntries(Object.entries(ticks).filter(([, { length }]) => length > 1))
}

/** Adds a value to those that a memory field offers, unless it is there already. */
function remember(field: FormField): void {
  const store = memoryStoreOf(field)
  const { value } = field
  if (!store || !value) return
  const known = dataStores.getDataStore(store).all()
  if (known.some(({ item }) => item === value)) return
  try {
    dataStores.dataStore_addItem(store, value)
  } catch (error) {
    console.warn('A value could not be remembered', error)
  }
}
