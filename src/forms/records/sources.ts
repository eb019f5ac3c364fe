import { beginStoreWith, dataStores } from '../../core/dataStores.ts'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import type { Tab } from '../../core/types.ts'
import { helpers } from '../../services/helpers.ts'
import { ServiceRecords } from './serviceRecords.ts'
import type { ListApi, RecordListOptions, Row } from './types.ts'

/** Where the rows of a list are kept, and edited. */
export interface RecordSource {
  /** The name of their data store, if they are in one. */
  store?: string
  rows(): readonly Row[]
  /** Adds an item, or replaces the one at the position; gives its position. Throws when it can't be stored. */
  save(item: unknown, position: number | undefined): number
  remove(position: number): void
}

export function sourceOf(title: string, options: RecordListOptions, tab: Tab | undefined): RecordSource {
  const { api, dataObject } = options
  if (api) return new ServiceRecords(api, options)
  if (dataObject?.data) return givenRecords(dataObject.data)
  const name = dataObject?.dataStore_name ?? tab?.dataStore_name
  return storedRecords(String(name || storeNameOf(title)))
}

/**
 * The store of a list that names none: the ASCII letters and digits of its title or, without a Latin letter, all but its
 * spaces and punctuation. Older players kept "Γάτες" and "Σκύλοι" together: each list begins with all that was there, or stays
 * there while it has no room twice.
 */
export function storeNameOf(title: string): string {
  const older = helpers.lettersAndDigits(title)
  if (/[a-z]/i.test(older)) return older
  const name = title.replace(/[\s\p{P}]/gu, '')
  return name !== older && beginStoreWith(name, older) ? name : older
}

/** The service that gives the rows of a tab. */
export function apiOf(tab: Tab | undefined): ListApi | undefined {
  if (!tab?.api) return undefined
  const api = readJson(tab.api)
  if (isRecord(api)) return api as unknown as ListApi
  console.error('error_viewdata_api_parse', tab.api)
  return undefined
}

/** A local data store: its records outlive the app. */
function storedRecords(name: string): RecordSource {
  return {
    store: name,
    rows: () => dataStores.getDataStore(name).all() as readonly unknown[] as readonly Row[],
    save: (item, position) => Number(dataStores.dataStore_saveItem(name, item, position)),
    remove(position) {
      try {
        dataStores.dataStore_deleteItem(name, position)
      } catch (error) {
        // The record itself has gone first: the store passes over what is missing from its list.
        console.warn('The list of a data store could not be shortened', error)
      }
    },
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
