import type { FieldType } from '../fieldTypes.ts'

/** Fields whose records are picked from a service's list. */
export const selectItemFields: Record<string, FieldType> = {}
