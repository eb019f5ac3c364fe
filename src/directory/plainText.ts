import { stringTools } from '../core/tools/string.ts'

/** A plain field of a record, as it reads: services write some characters as entities. */
export function plainText(value: unknown): string {
  return stringTools.decodeSpecialHtml(String(value ?? ''))
}
