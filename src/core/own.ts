/** The member that a record itself has: names from outside must not reach "constructor" and the like. */
export function own<T>(record: Record<string, T> | null | undefined, name: string): T | undefined {
  return record && Object.hasOwn(record, name) ? record[name] : undefined
}
