import type { FieldType } from '../fieldTypes.ts'

/** Fields for days and times. */
export const dateFields: Record<string, FieldType> = {}
