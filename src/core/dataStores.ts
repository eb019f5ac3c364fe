import { Store } from '../screen/store.ts'
import { deviceStore } from './deviceStore.ts'
import { followStore } from './followStore.ts'
import { readJson } from './json.ts'

/** One record of a data store. Callers address it by its position; its id stays the same and is never given again. */
interface DataStoreRecord {
  id: number
  /** A text, or the values of a form by field name. */
  item: unknown
}

type Position = number | 'unique'

/** Named lists of records that are kept on the device and shared by all apps on it. */
export const dataStores = {
  /** Gives the store as it is now. It doesn't follow later changes: open it again. */
  getDataStore(name: string): Store<DataStoreRecord> {
    const key = keyOf(name)
    if (deviceStore.getItem(key) === null) deviceStore.keep(key, '')
    return new Store(readIds(name).flatMap((id) => readRecord(name, id) ?? []))
  },

  getDataStore_model(name: string, position: number): DataStoreRecord | undefined {
    return dataStores.getDataStore(name).getAt(position)
  },

  getDataStore_getItem(name: string, position: number): unknown {
    return dataStores.getDataStore_model(name, position)?.item
  },

  /** Appends a record and gives its position. */
  dataStore_addItem(name: string, item: unknown): number {
    const position = dataStores.getDataStore(name).getCount()
    const ids = readIds(name)
    const counter = `${keyOf(name)}-counter`
    const id = (toId(deviceStore.getItem(counter)) ?? ids.at(-1) ?? 0) + 1
    deviceStore.setItem(counter, String(id))
    writeRecord(name, { id, item })
    try {
      deviceStore.setItem(keyOf(name), [...ids, id].join(','))
    } catch (error) {
      // Nobody would ever find it, and each new try would take more room.
      deviceStore.removeItem(`${keyOf(name)}-${id}`)
      throw error
    }
    return position
  },

  /** Replaces an item. "unique" replaces the first one that begins with the new text, or appends it. */
  dataStore_updateItem(name: string, position: Position, item: unknown): void {
    const at = position === 'unique' ? findBeginning(dataStores.getDataStore(name), item) : position
    const id = idAt(name, at)
    if (id !== undefined) writeRecord(name, { id, item })
    else if (position === 'unique') dataStores.dataStore_addItem(name, item)
  },

  /** Adds a record when there is no position yet, else updates it; gives the position. */
  dataStore_saveItem(name: string, item: unknown, position?: Position | 'new' | false | null): Position {
    if (position == null || position === 'new' || position === false) {
      return dataStores.dataStore_addItem(name, item)
    }
    dataStores.dataStore_updateItem(name, position, item)
    return position
  },

  dataStore_deleteItem(name: string, position: number): void {
    const record = dataStores.getDataStore_model(name, position)
    if (!record) return
    lastFound = undefined
    deviceStore.removeItem(`${keyOf(name)}-${record.id}`)
    const rest = readIds(name).filter((id) => id !== record.id)
    if (rest.length > 0) deviceStore.setItem(keyOf(name), rest.join(','))
    else deviceStore.removeItem(keyOf(name))
  },

  /**
   * Tells when another window has added, changed or deleted records, and where one stands now: at -1 when it is gone or holds
   * something else.
   */
  followOtherWindows(tell: (name: string, placeOf: (position: number) => number) => void): void {
    const isRecords = (key: string) => key.startsWith(keyOf(''))
    followStore(isRecords, ({ key, oldValue, newValue }) => {
      const name = key.slice(keyOf('').length)
      const [, store, id] = /^(.+)-(\d+)$/.exec(name) ?? []
      if (store && oldValue && newValue?.startsWith('{')) {
        tell(store, (position) => (String(idAt(store, position)) === id ? -1 : position))
        return
      }
      const [before = [], now = []] = [oldValue, newValue].map((ids) => ids?.split(','))
      tell(name, (position) => now.indexOf(String(before[position])))
    })
  },
}

/** Whether a store has ever had records. The counter outlives the last one: what the user has deleted must not come back. */
export function hasBegun(name: string): boolean {
  return deviceStore.getItem(`${keyOf(name)}-counter`) !== null || readIds(name).length > 0
}

/** Gives a store that has never had any records those of another one. False when there is no room for all of them. */
export function beginStoreWith(name: string, other: string): boolean {
  if (hasBegun(name)) return true
  const ends = [...readIds(other).map((id) => `-${id}`), '', '-counter']
  try {
    for (const end of ends)
      deviceStore.setItem(keyOf(name) + end, deviceStore.getItem(keyOf(other) + end) ?? '')
    return true
  } catch {
    for (const end of ends) deviceStore.removeItem(keyOf(name) + end)
    return false
  }
}

/** The record whose id was asked for last. A form saves the same one at each key, and the store may be long. */
let lastFound: { name: string; position: number; ids: string | null; id: number | undefined } | undefined

function idAt(name: string, position: number): number | undefined {
  const ids = deviceStore.getItem(keyOf(name))
  if (lastFound?.name !== name || lastFound.position !== position || lastFound.ids !== ids) {
    lastFound = { name, position, ids, id: dataStores.getDataStore_model(name, position)?.id }
  }
  return lastFound.id
}

function keyOf(name: string): string {
  return `dataStore_${name}`
}

function toId(text: string | null): number | undefined {
  return text && /^\d+$/.test(text) ? Number(text) : undefined
}

function readIds(name: string): number[] {
  return (deviceStore.getItem(keyOf(name)) ?? '').split(',').flatMap((text) => toId(text) ?? [])
}

/** A lost or damaged record is passed over: the others stay usable. */
function readRecord(name: string, id: number): DataStoreRecord | undefined {
  const record = readJson(deviceStore.getItem(`${keyOf(name)}-${id}`)) as { item?: unknown } | null
  return record ? { id, item: record.item } : undefined
}

function writeRecord(name: string, { id, item }: DataStoreRecord): void {
  deviceStore.setItem(`${keyOf(name)}-${id}`, JSON.stringify({ id, item }))
}

function findBeginning(store: Store<DataStoreRecord>, item: unknown): number {
  const beginning = textOf(item)
  return beginning ? store.all().findIndex((record) => textOf(record.item).startsWith(beginning)) : -1
}

function textOf(item: unknown): string {
  return (typeof item === 'string' ? item : (JSON.stringify(item ?? '') ?? '')).toLowerCase()
}
