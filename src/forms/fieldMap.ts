import { isRecord, recordsIn } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import type { FieldDefinition, FieldOptions } from './types.ts'

/** A definition as forms read it. */
export interface ReadDefinition extends FieldDefinition {
  name: string
  title: string
  child: ReadDefinition[]
}

/**
 * The fields of a map in their order, by their ids. The builder may write null for what an owner has left empty, and a
 * number for a text of digits.
 */
export function fieldsIn(map: unknown): [id: string, definition: ReadDefinition][] {
  return Object.entries(isRecord(map) ? map : {})
    .flatMap(([id, given]): [string, ReadDefinition][] => (isRecord(given) ? [[id, read(given)]] : []))
    .sort(([, a], [, b]) => orderOf(a) - orderOf(b))
}

/** The options of a field: the builder writes some as JSON. */
export function readOptions({ option }: FieldDefinition): FieldOptions {
  const options = typeof option === 'string' ? readJson(option) : option
  return isRecord(options) ? withoutNulls(options) : {}
}

/** Settings without those that are null, at any depth. */
function withoutNulls<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.filter((one) => one !== null).map(withoutNulls) as Value
  if (!isRecord(value)) return value
  const given = Object.entries(value).filter(([, member]) => member !== null)
  return Object.fromEntries(given.map(([name, member]) => [name, withoutNulls(member)])) as Value
}

function read(given: Record<string, unknown>): ReadDefinition {
  const { type, name, title, child, ...rest } = given
  return {
    ...Object.fromEntries(Object.entries(rest).filter(([, value]) => value !== null)),
    type: String(type ?? ''),
    name: String(name ?? ''),
    title: String(title ?? ''),
    child: recordsIn(child).map(read),
  }
}

function orderOf({ order }: FieldDefinition): number {
  return Number(order) || 0
}
