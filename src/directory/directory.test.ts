import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { position } from '../services/position.ts'
import { alerts } from '../ui/alerts.ts'
import { decorations } from './decorations.ts'
import { directoryData, featuredOf, singleList } from './directoryData.ts'
import { directoryStore, keptList } from './directoryStore.ts'
import { openDirectoryPage } from './listingPage.ts'
import { feature } from './startData.ts'

/** What the directory answers; undefined for no connection. */
let reply: unknown
let asked: Record<string, string>[]

beforeEach(() => {
  localStorage.clear()
  asked = []
  Object.assign(state, {
    json_AboutInfo: {},
    currentPosForDirectory: null,
  })
  Object.assign(directoryData, { featured: undefined, singleLists: false })
  vi.spyOn(console, 'log').mockReturnValue(undefined)
  vi.stubGlobal('fetch', (address: string) => {
    asked.push(Object.fromEntries(new URL(address).searchParams))
    return reply === undefined
      ? Promise.reject(new TypeError())
      : Promise.resolve(new Response(typeof reply === 'string' ? reply : JSON.stringify(reply)))
  })
})

const tab = (tab_id: string, name: string, more: object = {}): Tab => ({
  tab_id,
  name,
  label: name,
  tab_parent_id: '0',
  ...more,
})
const isComplete = () => vi.waitFor(() => expect(feature.missing?.()).toBeUndefined())

test('the only list of a tab is there, ready to be shown, when the app starts', async () => {
  const located = vi.spyOn(position, 'getLocation').mockImplementation(() => {
    local.setItem('lat', '53.085')
    local.setItem('lon', '-5.6167')
  })
  const tabs = [1, 2, 3].map((id) => tab(String(id), 'directoryList', { tab_blob: [{ id: id * 10 }] }))
  const several = tab('4', 'directoryList', { tab_blob: [{ id: 1 }, { id: 2 }] })
  reply = {
    location: [{ location_id: 5, location_range: '2.35', location_voucher_flag: 'true' }],
    directory: [],
  }
  // The first one only makes the phone look for its position.
  feature.prefetch?.([
    ...tabs,
    several,
    tab('5', 'directoryHead', { tab_blob: [] }),
    tab('6', 'directoryHead'),
  ])
  expect(located).toHaveBeenCalledOnce()
  expect(directoryData.singleLists).toEqual({ 2: '20', 3: '30' })
  expect(feature.missing?.()).toBe('loading directory')
  await isComplete()
  expect(asked).toEqual(
    ['20', '30'].map((directory_id) => ({
      appcode: expect.any(String) as string,
      lat: '53.085',
      long: '-5.6167',
      directory_id,
    })),
  )
  expect(keptList(20)).toMatchObject({
    type: 'detail',
    items: [{ location_id: 5, location_range: '2.35 miles', location_icon: '' }],
  })

  reply = { directory: [{ directory_id: 7, directory_icon: '/icons/a.png' }] }
  feature.prefetch?.(tabs.slice(1, 2))
  await vi.waitFor(() => expect(keptList('20')?.type).toBe('simple'))
  expect(directoryStore.all().map(({ root_id }) => root_id)).toEqual(['20', '30'])
})

test('a failed list keeps no start waiting and is asked for again by its tab, an empty one is told of once', async () => {
  local.setItem('lat', '1')
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  reply = undefined
  feature.prefetch?.([tab('1', 'directoryList', { tab_blob: [{ id: 9 }] })])
  expect(feature.missing?.()).toBe('loading directory')
  // The tab is opened while the first request still runs.
  const opened = singleList('9')
  reply = ''
  expect((await opened)?.items).toEqual([])
  expect(feature.missing?.()).toBeUndefined()
  await singleList('9')
  expect(asked).toHaveLength(2)
  expect(alert).toHaveBeenCalledExactlyOnceWith('Sorry', "We couldn't find any results")
  expect(keptList(9)?.items).toEqual([])
})

test('the head list is kept as it came, asked for with the default position until there is a better one', async () => {
  const kept = () => local.getItem('DirectoryHeadListData')
  const onSuccess = vi.fn()
  const onError = vi.fn()
  state.currentPosForDirectory = {}
  reply = '{"directory": [ ]}'
  await directoryData.fetchHead(3, onSuccess, onError)
  expect(asked).toMatchObject([{ lat: '53.085', long: '-5.6167', directory_id: '3' }])
  expect(kept()).toBe(reply)
  reply = ''
  await directoryData.fetchHead(3, onSuccess, onError)
  expect(kept()).toBe('{"directory":[]}')
  for (reply of [undefined, '<!doctype html>Hotel guests log in here']) {
    await directoryData.fetchHead(3, onSuccess, onError)
  }
  expect([onSuccess.mock.calls.length, onError.mock.calls.length]).toEqual([2, 2])
})

test('the featured category falls back to the last good one', async () => {
  const featured = { location: [{ location_id: 1 }] }
  const types = { 3: 'directoryList', 4: 'directory', 5: 'directory' }
  const tabs = Object.entries(types).map(([id, type]) => tab(id, type, { directory_featured_categoryId: id }))
  state.json_Tab_buf = { tabs }
  reply = featured
  await directoryData.fetchFeatured(4)
  // Where older versions have it.
  expect(local.getItem('velm_Directory')).toBe(JSON.stringify(featured))
  expect(asked[0]).not.toHaveProperty('lat')
  for (reply of ['', '{', undefined]) {
    await directoryData.fetchFeatured(4)
    expect(directoryData.featured).toEqual(featured)
  }
  // That of another tab has never come.
  await directoryData.fetchFeatured(5)
  expect([4, 5].map(featuredOf)).toEqual([featured, undefined])
  // Patches may ask for any.
  await directoryData.fetchFeatured(6)
  expect(directoryData.featured).toEqual(featured)
})

test('distances, icons and vouchers', () => {
  const distances = (values: unknown[]) => values.map((value) => decorations.distance(value))
  expect(distances(['2.5', 0.03, 0, '-3', 'n/a', null, '', '1000.0'])).toEqual([
    '2.5 miles',
    '0.03 miles',
    ...Array<string>(6).fill(''),
  ])
  state.json_AboutInfo = { units_distance_metric: true }
  expect(distances([3, 2.5, 1000, 621.4, 0.03, null])).toEqual(['4.8 km', '4.0 km', '1609.3 km', '', '', ''])

  expect(decorations.voucherMark(true)).toBe('')
  expect(decorations.voucherMark('true')).toContain('./images/directory_voucher.png')

  const page = document.createElement('div')
  const draw = (html: string) => {
    page.innerHTML = html
    return page
  }
  const hostile = 'http://a.example/"><img src=x onerror=alert(1)>'
  expect(draw(decorations.categoryIcon(hostile)).querySelectorAll('img')).toHaveLength(1)
  expect(draw(decorations.listingIcon(hostile)).querySelector('img')).toBeNull()
  state.json_AppearanceInfo = { CDN_ROOT_URL: 'https://cdn' }
  expect(decorations.categoryIcon('/icons/a.png')).toContain('https://cdn/app/icons/a.png')
  expect(decorations.listingIcon(undefined)).toBe('')
})

test('a page that has closed is no longer held', () => {
  const [kept, closed] = [
    openDirectoryPage({ title: 'Cafés' }),
    openDirectoryPage({ title: 'The Old Heron' }),
  ]
  closed.destroy()
  expect(state.global_directoryWidget_tab).toEqual([kept])
})
