import { beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import type { Feature } from '../core/feature.ts'
import { registry } from '../core/registry.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { tabStyles } from '../shell/appearance/tabStyles.ts'
import { appearance } from '../shell/appearance/values.ts'
import { prefetch } from './prefetch.ts'
import { readiness } from './readiness.ts'

const tab = (tab_id: string, name: string, more: Partial<Tab> = {}): Tab => ({
  tab_id,
  name,
  label: name,
  tab_parent_id: '0',
  ...more,
})

beforeEach(() => {
  vi.spyOn(tabStyles, 'addTabStyle').mockReturnValue(undefined)
  state.app.appearance = appearance
  state.json_AboutInfo = {}
  window.innerWidth = 320
})

test('remembers which kinds of tabs the app has', async () => {
  const checked = vi.spyOn(readiness, 'begin').mockReturnValue(undefined)
  const tabs = [
    tab('1', 'streaming'),
    tab('2', 'tier'),
    tab('3', 'shopDepts', { tab_parent_id: '2', tab_locked: 3 }),
    tab('4', 'shopOffers'),
    tab('5', 'directoryList', { reviews: '1', filter: 'open' }),
    tab('6', 'loyalty'),
    tab('7', 'rssfeed'),
    tab('8', 'direction'),
    tab('9', 'constructor'),
    tab('10', 'blobFavourite'),
  ]
  state.json_Tab_buf = { tabs }
  prefetch.processTabInfo()
  expect(state).toMatchObject({
    tabsIDs_in_app: tabs.map(({ tab_id }) => tab_id),
    audio_streamer_first_tab_id: '1',
    // A shop tab further down is not waited for.
    shopping_Departments_is_in_app: undefined,
    shopping_Offers_is_in_app: 1,
    lock_is_in_app: true,
    directoryReviewsEnabled: true,
    directory_cacheResults: false,
    jsonLoyaltyLoadStatus: { 6: { isLoaded: false, name: 'loyalty', tab_id: '6' } },
    news_is_in_app: { 7: '7' },
    // It stands behind the bar's length in the list.
    direction_is_in_app_maintabs: false,
    global_more_tab: { tab_id: 'more' },
  })
  expect(tabs[4]?.tab_blob).toEqual([])
  expect(local.getItem('FavouriteBlobTabIds')).toBe('[]')
  await vi.waitFor(() => expect(checked).toHaveBeenCalledOnce())
})

test('waits for the code of the bar and for data, and tells what comes later of its tabs', async () => {
  vi.useFakeTimers()
  const checked = vi.spyOn(readiness, 'begin').mockReturnValue(undefined)
  const late: Record<string, () => void> = {}
  const source = (name: string, feature: Feature = {}) => ({
    name,
    types: [name],
    load: () => new Promise<{ feature: Feature }>((resolve) => (late[name] = () => resolve({ feature }))),
  })
  const fetched = vi.fn()
  registry.use([
    source('page'),
    source('menu'),
    { ...source('menuData', { prefetch: fetched }), types: ['menu'], isData: true },
  ])
  const tabs = ['page', 'page', 'page', 'page', 'menu', 'menu'].map((name, index) => tab(String(index), name))
  state.json_Tab_buf = { tabs }
  prefetch.processTabInfo()
  await vi.advanceTimersByTimeAsync(2000)
  expect(Object.keys(late)).toEqual(['page', 'menuData'])
  late.page?.()
  await vi.advanceTimersByTimeAsync(0)
  expect(checked).not.toHaveBeenCalled()
  late.menuData?.()
  await vi.advanceTimersByTimeAsync(0)
  expect(fetched).toHaveBeenCalledExactlyOnceWith(tabs.slice(4))
  expect(checked).toHaveBeenCalledOnce()
  expect(registry.lacks('menu')).toBe(true)
  vi.useRealTimers()
})

test('a later tab list refreshes what shows a part of it', () => {
  state.app_firstLoad = false
  const receiver = { refreshed: 0 }
  const fn = vi.fn(function (this: typeof receiver) {
    this.refreshed++
  })
  state.reloadFn = { 1: { fn, ctx: receiver }, 2: {} }
  state.json_Tab_buf = { tabs: [tab('1', 'page')] }
  prefetch.processTabInfo()
  expect(receiver.refreshed).toBe(1)
})

test.each([
  [3, true],
  ['4', false],
])('whether a tab of lock level %s brings a logout to the navigation: %s', (tab_locked, expected) => {
  Object.assign(state, { app_firstLoad: false, lock_is_in_app: false, reloadFn: {} })
  state.json_Tab_buf = { tabs: [tab('1', 'page', { tab_locked })] }
  prefetch.processTabInfo()
  expect(state.lock_is_in_app).toBe(expected)
})
