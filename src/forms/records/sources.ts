import { beginStoreWith, dataStores, hasBegun } from '../../core/dataStores.ts'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { local } from '../../core/local.ts'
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
  // Asked at each use: a list that is still open must not go on where its records have left.
  return storedRecords(() => String(dataObject?.dataStore_name || storeOf(tab, title)))
}

/**
 * The store of a tab's records. They go along when the owner renames the tab, or names the store. They stay where they are if
 * the tab's new name has records already, or there is no room for them twice.
 */
export function storeOf(tab: Tab | undefined, title: string): string {
  const given = tab?.dataStore_name ? String(tab.dataStore_name) : ''
  const name = given || storeNameOf(title)
  if (tab?.name !== 'viewdata' || !tab.tab_id) return name
  const key = `recordStore_${tab.tab_id}`
  const before = local.getItem(key) ?? name
  const isMoving = before !== name && hasBegun(before)
  // Its own records wait until the owner takes back the name of a store that has others.
  if (isMoving && hasBegun(name)) return given || before
  if (isMoving && !beginStoreWith(name, before)) return before
  local.keep(key, name)
  return name
}

/**
 * The store of a list that names none: the ASCII letters and digits of its title or, without a Latin letter, all but its
 * spaces and punctuation. Older players kept "Γάτες" and "Σκύλοι" together: each list begins with all that was there, or stays
 * there while it has no room twice.
 */
function storeNameOf(title: string): string {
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
function storedRecords(name: () => string): RecordSource {
  return {
    get store() {
      return name()
    },
    rows: () => dataStores.getDataStore(name()).all() as readonly unknown[] as readonly Row[],
    save: (item, position) => Number(dataStores.dataStore_saveItem(name(), item, position)),
    remove(position) {
      try {
        dataStores.dataStore_deleteItem(name(), position)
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
