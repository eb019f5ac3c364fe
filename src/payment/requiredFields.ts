import type { FieldDefinition, FieldMap, FormOptions } from '../forms/index.ts'

export function required(field: FieldDefinition): FieldDefinition {
  return { ...field, req: true }
}

/** The fields of a form, in their order. */
export function fieldMap(fields: readonly FieldDefinition[]): FieldMap {
  return Object.fromEntries(fields.map((field, order) => [String(order), { ...field, order }]))
}

/** What a form refuses to be sent without, each with the title of its alert. */
export function requiredRules(titles: Record<string, string>): FormOptions['submitValidation'] {
  return {
    fields: Object.entries(titles).map(([value, alertTitle]) => ({
      type: 'field',
      value,
      alertTitle,
      alert: 'Please complete all required fields. All fields with * are required.',
    })),
  }
}
