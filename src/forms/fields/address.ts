import type { FieldType } from '../fieldTypes.ts'

/** Fields for an address that is looked up. */
export const addressFields: Record<string, FieldType> = {}
