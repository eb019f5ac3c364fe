import type { FieldType } from '../fieldTypes.ts'

/** Fields for photos. */
export const imageFields: Record<string, FieldType> = {}
