import { beforeEach, expect, test, vi } from 'vitest'
import { beginStoreWith, dataStores } from './dataStores.ts'
import { deviceStore } from './deviceStore.ts'

beforeEach(() => localStorage.clear())

const items = (name: string) =>
  dataStores
    .getDataStore(name)
    .all()
    .map((record) => record.item)

test('records are stored in their known layout, and ids are never given again', () => {
  expect(dataStores.dataStore_addItem('N', { a: 1 })).toBe(0)
  expect({ ...localStorage }).toEqual({
    dataStore_N: '1',
    'dataStore_N-1': '{"id":1,"item":{"a":1}}',
    'dataStore_N-counter': '1',
  })
  dataStores.dataStore_addItem('N', 'b')
  dataStores.dataStore_addItem('N', 'c')
  dataStores.dataStore_deleteItem('N', 0)
  expect(localStorage.getItem('dataStore_N')).toBe('2,3')
  expect(dataStores.dataStore_addItem('N', 'd')).toBe(2)
  expect(dataStores.getDataStore_model('N', 2)).toEqual({ id: 4, item: 'd' })

  for (let left = 3; left > 0; left--) dataStores.dataStore_deleteItem('N', 0)
  expect({ ...localStorage }).toEqual({ 'dataStore_N-counter': '4' })
})

test('a lost counter goes on after the last record, and a damaged record hides no other', () => {
  localStorage.setItem('dataStore_N', '3,5,7')
  localStorage.setItem('dataStore_N-3', '{"id":3,"item":"three"}')
  localStorage.setItem('dataStore_N-5', '{')
  localStorage.setItem('dataStore_N-7', '{"id":7,"item":"seven"}')
  expect(items('N')).toEqual(['three', 'seven'])
  expect(dataStores.dataStore_addItem('N', 'new')).toBe(2)
  expect(localStorage.getItem('dataStore_N')).toBe('3,5,7,8')
  dataStores.dataStore_updateItem('N', 1, 'changed')
  expect(items('N')).toEqual(['three', 'changed', 'new'])
})

test('saving adds or updates', () => {
  expect(dataStores.dataStore_saveItem('N', 'a')).toBe(0)
  expect(dataStores.dataStore_saveItem('N', 'b', 'new')).toBe(1)
  expect(dataStores.dataStore_saveItem('N', 'A', 0)).toBe(0)
  expect(items('N')).toEqual(['A', 'b'])
})

test('"unique" replaces the first item that begins with the new text', () => {
  for (const item of ['coffee', 'TEAPOT', 'tea', { tea: 1 }]) dataStores.dataStore_addItem('N', item)
  dataStores.dataStore_updateItem('N', 'unique', 'tea')
  dataStores.dataStore_updateItem('N', 'unique', '.*')
  dataStores.dataStore_updateItem('N', 'unique', '')
  dataStores.dataStore_updateItem('N', 'unique', { milk: 1 })
  expect(items('N')).toEqual(['coffee', 'tea', 'tea', { tea: 1 }, '.*', '', { milk: 1 }])
})

test('a record that the list has no room for takes none either', () => {
  dataStores.dataStore_addItem('N', 'a')
  const store = deviceStore.setItem.bind(deviceStore)
  const full = vi.spyOn(deviceStore, 'setItem').mockImplementation((key, text) => {
    if (key === 'dataStore_N') throw new Error('Full')
    store(key, text)
  })
  expect(() => dataStores.dataStore_addItem('N', 'b')).toThrow('Full')
  full.mockRestore()
  expect([items('N'), localStorage.getItem('dataStore_N-2')]).toEqual([['a'], null])
})

test('a store begins with all records of another one, or with none where they have no room twice', () => {
  for (const item of ['a', 'b']) dataStores.dataStore_addItem('Old', item)
  const before = { ...localStorage }
  const store = deviceStore.setItem.bind(deviceStore)
  const full = vi.spyOn(deviceStore, 'setItem').mockImplementation((key, text) => {
    if (key === 'dataStore_New-2') throw new Error('Full')
    store(key, text)
  })
  expect([beginStoreWith('New', 'Old'), { ...localStorage }]).toEqual([false, before])
  full.mockRestore()
  // Somebody has looked into it, and found nothing.
  dataStores.getDataStore('New')
  expect([beginStoreWith('New', 'Old'), items('New')]).toEqual([true, ['a', 'b']])
  for (let left = 2; left > 0; left--) dataStores.dataStore_deleteItem('New', 0)
  expect([beginStoreWith('New', 'Old'), items('New'), items('Old')]).toEqual([true, [], ['a', 'b']])
})
