import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { local } from '../core/local.ts'
import { settings } from '../core/settings.ts'
import { Analytics } from './analytics.ts'
import { queue, requestQueue, type Queue } from './queue.ts'
import type { QueueItem } from './queueItem.ts'
import { userSession } from './session.ts'

const KEY = 'ajaxQueue_requests'
/** The fields of each request, in the order of sending. */
let sent: Record<string, string>[]
let answer: () => Response

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2030-01-01T00:00:00Z') })
  localStorage.clear()
  sent = []
  answer = () => new Response('{}')
  vi.stubGlobal('fetch', (_url: string, init: RequestInit) => {
    sent.push(Object.fromEntries(new URLSearchParams(init.body as URLSearchParams)))
    return Promise.resolve(answer())
  })
})

afterEach(() => {
  clearTimeout(queue.ajaxQueue?.timer)
  queue.ajaxQueue = undefined
  vi.useRealTimers()
})

const openQueue = () => {
  queue.ajaxQueue = undefined
  requestQueue.start()
  return queue.ajaxQueue as Queue | undefined
}
const stored = () => JSON.parse(local.getItem(KEY) ?? 'null') as Record<string, unknown>[]

test('events wait for the queue, then go out as one batch', async () => {
  userSession.setSession({ userId: 7, userAccessToken: 'a' })
  Analytics.trackMenuItemView('Chips', 11)
  userSession.clearSession()
  requestQueue.start()
  await vi.advanceTimersByTimeAsync(3000)
  Analytics.trackDirectoryCategoryView('Pubs', 5, '0')
  Analytics.trackDirectoryCategoryView('Old pubs', 6, 5)
  await vi.advanceTimersByTimeAsync(6999)
  expect(sent).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(sent).toEqual([
    {
      appcode: settings.appcode,
      device_uuid: 'dev',
      user_id: '7',
      'data_array[0][category]': 'Menu',
      'data_array[0][action]': 'Item View',
      'data_array[0][label]': 'Chips',
      'data_array[0][tab_id]': '',
      'data_array[0][associated_id]': '11',
      'data_array[0][datetime]': '1893456000',
      'data_array[1][category]': 'GEO Listing',
      'data_array[1][action]': 'Category View',
      'data_array[1][label]': 'Pubs',
      'data_array[1][tab_id]': '',
      'data_array[1][associated_id]': '5',
      'data_array[1][datetime]': '1893456003',
      'data_array[2][category]': 'GEO Listing',
      'data_array[2][action]': 'Category View',
      'data_array[2][label]': 'Old pubs',
      'data_array[2][tab_id]': '',
      'data_array[2][associated_id]': '6',
      'data_array[2][data][parent_id]': '5',
      'data_array[2][datetime]': '1893456003',
    },
  ])
  expect(stored()).toEqual([])
})

test('what fails is kept over a restart and sent again, ever later, until its retries are used up', async () => {
  answer = () => new Response('', { status: 500 })
  requestQueue.start()
  Analytics.takeawayLoyaltySpent(0.29)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(stored()).toMatchObject([{ _retry_attempts: 1, _nextRunTime: Date.now() + 1000 }])

  clearTimeout(queue.ajaxQueue?.timer)
  openQueue()
  const start = Date.now()
  const times: number[] = []
  answer = () => {
    times.push((Date.now() - start) / 1000)
    return new Response('', { status: 500 })
  }
  await vi.advanceTimersByTimeAsync(24 * 3600 * 1000)
  expect(times).toEqual([1, 3, 7, 15, 31, 63, 127, 255, 511, 1023, 2047])
  expect(sent[11]).toMatchObject({ 'data_array[0][label]': '0.29', 'data_array[0][datetime]': '1893456000' })
  expect(stored()).toEqual([])
})

test.each([
  ['null', 0],
  ['[]', 0],
  ['true', 1],
  ['"ok"', 1],
  ['<html>', 1],
])('the reply %s leaves %i items to send again', async (text, left) => {
  answer = () => new Response(text)
  requestQueue.start()
  queue.ajaxQueue?.push({ url: '/x' })
  await vi.advanceTimersByTimeAsync(0)
  expect(stored()).toHaveLength(left)
})

test('an item that is not due goes along only behind a due one of its group', () => {
  const ajaxQueue = new requestQueue.Queue()
  const add = (url: string, delay: number, group: string | false) =>
    ajaxQueue.items.push(new requestQueue.QueueItem({ url, delay, group }))
  add('early', 5, 'a')
  add('due', 0, 'a')
  add('late', 5, 'a')
  add('single', 0, false)
  add('other', 5, 'b')
  const urls = (items: QueueItem[]) => items.map((item) => item.getUrl())
  const [single, batch] = ajaxQueue.fetchJobs()
  expect(single?.getUrl()).toBe('single')
  expect(urls((batch as InstanceType<typeof requestQueue.QueueItemBatch>).queue_items)).toEqual([
    'due',
    'late',
  ])
  expect(urls(ajaxQueue.items)).toEqual(['early', 'other'])
})

test('a damaged store costs only what is damaged', async () => {
  local.setItem(KEY, '{')
  expect(new requestQueue.Queue().items).toEqual([])
  local.setItem(
    KEY,
    JSON.stringify([null, { _item_class: 'Thing' }, { _url: '/good', _data: 3, _status_check: 'x' }]),
  )
  const ajaxQueue = new requestQueue.Queue()
  await vi.advanceTimersByTimeAsync(0)
  expect(sent).toHaveLength(1)
  expect(ajaxQueue.items).toEqual([])
})

test('the device is reported when it has changed, with what holds at the time of sending', async () => {
  requestQueue.start()
  Analytics.trackAttributes()
  Analytics.trackAttributes()
  expect(queue.ajaxQueue?.groupCount('attributes')).toBe(1)
  clearTimeout(queue.ajaxQueue?.timer)
  const reopened = openQueue()
  userSession.setSession({ userId: 8, userAccessToken: 'b' })
  await vi.advanceTimersByTimeAsync(5000)
  expect(sent).toMatchObject([
    { user_id: '8', 'attributes[app_type]': 'webapp', 'attributes[app_version]': '6.21.2' },
  ])
  Analytics.trackAttributes()
  expect(reopened?.items).toEqual([])
})

test('tabs of one browser have stored queues of their own, and take over those of closed tabs', async () => {
  const held = new Map<string, (() => unknown)[]>()
  const request = (name: string, work: () => unknown) => {
    const waiting = held.get(name)
    if (waiting) waiting.push(work)
    else {
      held.set(name, [])
      void Promise.resolve(work()).then(() => held.delete(name))
    }
    return new Promise(() => {})
  }
  vi.stubGlobal('navigator', { locks: { request }, userAgent: '' })
  const first = openQueue()
  await vi.advanceTimersByTimeAsync(0)
  const second = openQueue()
  expect(second?.key).toBe('ajaxQueue_requests2')
  first?.push({ url: '/first', delay: 50 })
  second?.push({ url: '/second', delay: 50 })

  // The first tab ends.
  clearTimeout(first?.timer)
  for (const work of held.get(`${settings.appcode}_requests`) ?? []) work()
  expect(second?.items.map((item) => item.getUrl())).toEqual(['/second', '/first'])
  expect(local.getItem(KEY)).toBeNull()
})
