import { dataStores } from '../core/dataStores.ts'
import { isRecord } from '../core/isRecord.ts'
import type { Row } from './types.ts'

/** Where the rows of a list are kept, and edited. */
export interface RecordSource {
  rows(): readonly Row[]
  /** Adds an item, or replaces the one at the position; gives its position. Throws when it can't be stored. */
  save(item: unknown, position: number | undefined): number
  remove(position: number): void
}

/** A local data store: its records outlive the app. */
export function storedRecords(name: string): RecordSource {
  return {
    rows: () => dataStores.getDataStore(name).all() as readonly unknown[] as readonly Row[],
    save: (item, position) => Number(dataStores.dataStore_saveItem(name, item, position)),
    remove: (position) => dataStores.dataStore_deleteItem(name, position),
  }
}

/** An array that the list's maker keeps. */
export function givenRecords(data: Row[]): RecordSource {
  return {
    rows: () => data,
    save(item, position = data.length) {
      data[position] = { item }
      return position
    },
    remove: (position) => void data.splice(position, 1),
  }
}

/** The values of a record that a form edits. */
export function itemOf(row: Row | undefined): Record<string, unknown> | false {
  return isRecord(row?.item) ? row.item : false
}
