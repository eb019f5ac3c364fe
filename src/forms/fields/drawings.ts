import type { FieldType } from '../fieldTypes.ts'

/** Fields for drawings and signatures. */
export const drawingFields: Record<string, FieldType> = {}
