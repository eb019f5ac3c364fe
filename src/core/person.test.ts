import { expect, test, vi } from 'vitest'
import { deviceStore } from './deviceStore.ts'
import { local } from './local.ts'
import { person, takeTurns } from './person.ts'

const sizeOfStore = () => Object.entries(localStorage).join('').length

test('what an older version has left belongs to who was there at the first start after it', () => {
  localStorage.clear()
  const user = vi.spyOn(person, 'user')
  const find = (name: string, key: string, login = name) => {
    user.mockReturnValue(name)
    person.begin()
    takeTurns(`${key}_user`, [key], login)
    return local.getItem(key)
  }
  for (const key of ['letters', 'diary']) local.setItem(key, `${key} of Ann`)
  user.mockReturnValue('ann')
  person.begin()
  expect(['cara', 'ann'].map((name) => find(name, 'letters'))).toEqual([null, 'letters of Ann'])
  // Nobody knows whose login of another service that was.
  expect(find('cara', 'diary', 'ann@lee')).toBe('diary of Ann')
})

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

test('what somebody stores stays theirs where the lists of a directory fill the store but for three characters', async () => {
  localStorage.clear()
  const store = localStorage.setItem.bind(localStorage)
  const directory = local.storageKey('directory')
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (localStorage.getItem(directory) && text.length > 3) throw new Error('Full')
    store(key, text)
  })
  const turn = async (user: string) => {
    store(directory, '[]')
    // The next start knows only what is in the store.
    vi.resetModules()
    const next = await import('./person.ts')
    next.takeTurns('letters_user', ['letters'], user)
    return localStorage.getItem(local.storageKey('letters'))
  }
  await turn('bill')
  local.setItem('letters', 'letters of Bill')
  expect(await turn('ann')).toBeNull()
  expect(await turn('bill')).toBe('letters of Bill')
})
