import { own } from '../core/own.ts'
import type { Item } from '../screen/index.ts'
import { buttonFields } from './sending/buttons.ts'
import { choiceFields } from './fields/choices.ts'
import { dateFields } from './fields/dates.ts'
import { displayFields } from './fields/display.ts'
import { drawingFields } from './fields/drawings.ts'
import { addressFields } from './fields/address.ts'
import { imageFields } from './fields/images.ts'
import { selectItemFields } from './selectItems/field.ts'
import { subformFields } from './subforms.ts'
import { totalFields } from './totals.ts'
import { textFields } from './fields/text.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import type { FormValues } from './types.ts'

/**
 * How one type of field works. Only `build` is needed: a form reads, writes and resets the controls that it finds in what
 * was built, and their own *destroy* event tells when to clean up.
 *
 *     const ratingFields: Record<string, FieldType> = {
 *       rating: { build: ({ name, title }) => new Stars({ name, label: title }), autosave: 'all' },
 *     }
 */
export interface FieldType {
  /**
   * Its controls, in order, with their first values: `form.record` holds those of a record that is being edited. Nothing
   * when it draws nothing.
   */
  build(field: FormField, form: FormWidget): Item | readonly Item[] | undefined
  /** Its controls stand in a box, headed by its title. */
  isGroup?: boolean
  /** What a form that saves by itself saves when the user changes it: everything, or all but the memory stores. */
  autosave?: 'all' | 'state'
  /** Its values by name, when they are not simply those of its controls. */
  read?(field: FormField, form: FormWidget): FormValues
  /** Shows a value, when its control can't take it as it is. */
  write?(field: FormField, value: unknown, form: FormWidget): void
  /** What a reset does, besides giving the controls their first values back. */
  reset?(field: FormField, form: FormWidget): void
}

/** The families of types, each in a file of its own, by the names that definitions use. */
export function fieldFamilies(): Record<string, FieldType>[] {
  return [
    textFields,
    choiceFields,
    dateFields,
    imageFields,
    addressFields,
    drawingFields,
    displayFields,
    buttonFields,
    subformFields,
    totalFields,
    selectItemFields,
  ]
}

/** Undefined for an unknown type: it draws nothing. */
export function fieldTypeOf(name: string): FieldType | undefined {
  return fieldFamilies().flatMap((family) => own(family, name) ?? [])[0]
}
