import { expect, test, vi } from 'vitest'
import { deviceStore } from './deviceStore.ts'
import { local } from './local.ts'
import { takeTurns } from './person.ts'

const sizeOfStore = () => Object.entries(localStorage).join('').length

test('texts of a person outlive the next one in a store that is full', () => {
  const keys = ['letters', 'drafts', 'notes']
  const turn = (user: string) => {
    takeTurns('letters_user', keys, user)
    return keys.map((key) => local.getItem(key))
  }
  turn('ann')
  for (const key of keys) local.setItem(key, `${key} of Ann`)

  const limit = sizeOfStore()
  const store = deviceStore.setItem.bind(deviceStore)
  vi.spyOn(deviceStore, 'setItem').mockImplementation((key, text) => {
    const before = deviceStore.getItem(key)
    store(key, text)
    if (sizeOfStore() <= limit) return
    if (before === null) deviceStore.removeItem(key)
    else store(key, before)
    throw new Error('Full')
  })
  expect(turn('a longer name')).toEqual([null, null, null])
  // What is not in the store itself ends with the page.
  expect(Object.values(localStorage)).toEqual(expect.arrayContaining(keys.map((key) => `${key} of Ann`)))
  expect(turn('ann')).toEqual(keys.map((key) => `${key} of Ann`))
})
