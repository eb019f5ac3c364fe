import { beforeEach, expect, test, vi } from 'vitest'
import { state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import { geolocation } from '../services/geolocation.ts'
import { position } from '../services/position.ts'
import { singleList } from './directoryData.ts'
import { keptList } from './directoryStore.ts'
import { distances } from './distances.ts'

/** Where each list was asked from, with a "!" when the answer got lost. */
let asked: string[]
let isOffline: boolean

/** What the phone answers: a position, or a refusal. */
function findPhone(latitude?: number, longitude = -1): void {
  vi.spyOn(geolocation, 'getCurrentPosition').mockImplementation((found, fail) => {
    if (latitude === undefined) fail?.({} as never)
    else found?.({ coords: { latitude, longitude }, timestamp: 0 })
  })
  position.getLocation()
}

beforeEach(() => {
  localStorage.clear()
  asked = []
  isOffline = false
  state.json_AboutInfo = {}
  vi.stubGlobal('fetch', (address: string) => {
    const { pathname, searchParams } = new URL(address)
    if (!pathname.endsWith('getDirectory_new.php')) return Promise.reject(new TypeError())
    const lat = searchParams.get('lat') ?? ''
    asked.push(isOffline ? `${lat}!` : lat)
    const listing = { location_id: 1, location_range: Math.abs(Number(lat) - 54) }
    return isOffline
      ? Promise.reject(new TypeError())
      : Promise.resolve(new Response(JSON.stringify({ location: [listing] })))
  })
})

test('a list that was asked for from elsewhere is asked for again once the phone says where it is', async () => {
  const taken = vi.fn()
  distances.follow(7, taken)
  findPhone()
  await singleList('7')
  expect(asked).toEqual(['53.085'])

  isOffline = true
  findPhone(54.5)
  await vi.waitFor(() => expect(asked).toEqual(['53.085', '54.5!']))
  await wait(0)
  isOffline = false
  // Somebody who has switched it off is nowhere.
  findPhone(0, 0)
  findPhone(54.5)
  await vi.waitFor(() => expect(taken).toHaveBeenCalledOnce())
  expect(taken).toHaveBeenCalledWith([expect.objectContaining({ location_range: '0.5 miles' })])
  expect(keptList(7)?.items).toMatchObject([{ location_range: '0.5 miles' }])

  findPhone(54.5001)
  await wait(20)
  expect(asked).toEqual(['53.085', '54.5!', '54.5'])
})
