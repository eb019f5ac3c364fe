import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { alerts } from '../ui/alerts.ts'
import { directoryStore, keepAnswer, renewFavourites } from './directoryStore.ts'

/** What the service answers to a query; nothing for no connection. */
let answers: (query: URLSearchParams) => unknown
let asked: string[]

beforeEach(() => {
  localStorage.clear()
  asked = []
  state.json_AboutInfo = {}
  vi.spyOn(alerts, 'alert').mockReturnValue(null)
  vi.stubGlobal('fetch', (address: string) => {
    asked.push(address)
    const answer = answers(new URL(address).searchParams)
    return answer === undefined
      ? Promise.reject(new TypeError())
      : Promise.resolve(new Response(typeof answer === 'string' ? answer : JSON.stringify(answer)))
  })
})

const favourites = () => storedJson('directoryfavourites')

test('a category is downloaded while nothing is kept, and a failure keeps nothing', async () => {
  answers = () => undefined
  expect(await directoryStore.list(5)).toEqual({ root_id: 5, type: 'detail' })
  expect(directoryStore.all()).toEqual([])

  // Listings win over categories, also when there is none.
  answers = () => ({ location: [], directory: [{ directory_id: 1 }] })
  expect(await directoryStore.list(5)).toEqual({ root_id: 5, type: 'detail', items: [] })
  expect(await directoryStore.list(6)).toBeUndefined()
  expect(asked).toHaveLength(2)

  // Patches may want one listing alone.
  answers = (query) => ({ location: [{ location_id: query.get('location_id') }] })
  expect(await directoryStore.download(null, false, 7)).toMatchObject([{ location_id: '7' }])
  expect(directoryStore.all()).toHaveLength(1)

  directoryStore.saveListings(6, [{ location_id: 1, location_name: 'Old' }])
  directoryStore.saveCategories('5', [{ directory_id: 1 }])
  expect(directoryStore.all()).toMatchObject([
    { root_id: '5', type: 'simple' },
    { root_id: 6, type: 'detail' },
  ])
  const outcome = vi.fn()
  const save = (id: number) =>
    directoryStore.saveListing(
      6,
      id,
      'New',
      '',
      '',
      '',
      '',
      '',
      () => outcome('failed'),
      () => outcome('saved'),
    )
  save(2)
  save(1)
  expect(outcome.mock.calls).toEqual([['failed'], ['saved']])
  expect(await directoryStore.list(6)).toMatchObject({ items: [{ location_name: 'New' }] })
})

test('lists, which can be fetched again, give their room to what the user keeps, and to nothing else', () => {
  const item = { location_id: 7, location_name: 'The Old Heron' }
  directoryStore.saveListings(1, [item])
  const stored = () => localStorage.getItem(local.storageKey('directory'))
  const list = stored()
  const store = localStorage.setItem.bind(localStorage)
  const limit = JSON.stringify({ ...localStorage }).length
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (JSON.stringify({ ...localStorage, [key]: text }).length > limit) throw new Error('Full')
    store(key, text)
  })
  local.keep('news', 'Rain again')
  expect(() => local.setItem('order', 'x'.repeat(limit))).toThrow()
  expect([local.getItem('news'), stored()]).toEqual(['Rain again', list])

  expect(directoryStore.addFavourite(1, 7, item)).toBe(true)
  expect([favourites(), stored()]).toEqual([[{ id: 7, parent: 1, item }], null])
  // The user may be reading them without a connection.
  expect(directoryStore.all()).toEqual([{ root_id: 1, type: 'detail', items: [item] }])
  expect(directoryStore.addFavourite(2, '7', item)).toBe(false)
  full.mockRestore()
})

test('only favourites that the service calls gone are forgotten', async () => {
  for (const id of [1, 2, 3]) {
    directoryStore.addFavourite(9, id, { location_id: id, location_name: 'Old', location_phone: '01632' })
  }
  answers = (query) =>
    ({
      1: { location: [{ location_id: 1, location_name: 'New' }] },
      2: { location: [] },
    })[query.get('location_id') ?? '']
  const found = await renewFavourites()
  expect(found.map(({ location_name }) => location_name)).toEqual(['New', 'Old'])
  expect(favourites()).toMatchObject([
    { id: 1, item: { location_name: 'New' } },
    { id: 3, item: { location_name: 'Old' } },
  ])
  expect(asked).toHaveLength(3)
  expect(await directoryStore.favourites()).toEqual(found)
  expect(asked).toHaveLength(3)

  const failed = vi.fn()
  directoryStore.removeFavourite(9, 2, undefined, failed)
  directoryStore.removeFavourite(9, '1', undefined, failed)
  expect(failed).toHaveBeenCalledOnce()
  expect(favourites()).toMatchObject([{ id: 3 }])
})

test('a list says what is new about the favourites in it, and nothing about others', () => {
  const [inList, other] = [3, 4].map((id) => ({ id, parent: 9, item: { location_directory_id: 9 } }))
  local.setItem('directoryfavourites', JSON.stringify([inList, other]))
  const listing = { location_id: '3', location_name: 'Newer', location_directory_id: '' }
  keepAnswer(5, { kind: 'listings', listings: [listing], from: {} })
  expect(favourites()).toEqual([{ ...inList, item: { ...listing, location_directory_id: 9 } }, other])
})
