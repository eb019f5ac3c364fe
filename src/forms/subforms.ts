import type { FieldType } from './fieldTypes.ts'

/** Buttons that open a form or a record list of their own, and the totals over their records. */
export const subformFields: Record<string, FieldType> = {}
