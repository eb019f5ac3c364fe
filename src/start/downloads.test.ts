import { beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import type { Feature } from '../core/feature.ts'
import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { settings } from '../core/settings.ts'
import { startLimit } from '../core/startLimit.ts'
import { state } from '../core/state.ts'
import { wait } from '../core/wait.ts'
import { downloads } from './downloads.ts'
import { prefetch } from './prefetch.ts'
import { connection } from '../services/connection.ts'
import { localiseText } from '../ui/localiseText.ts'

/** Answers by path; a number is an error status, what is missing here gets no connection. */
let replies: Record<string, unknown>
let asked: URL[]

const good = {
  'getAppearance.php': { page_colour: '#ffffff', homepage_image: '', show_oddeven: 'true' },
  'getAbout.php': { business_name: 'Café', app_country_code: 'GB', currency: [{ symbol: '£' }] },
  'getTabs.php': { tabs: [{ tab_id: '1', name: 'page', label: 'One', tab_parent_id: '0' }] },
}

let processed: MockInstance<typeof prefetch.processTabInfo>
let reported: MockInstance<typeof connection.handle_load_error>

beforeEach(() => {
  localStorage.clear()
  Object.assign(settings, { appcode: 'cafe', useLocalJSON: -1 })
  Object.assign(state, { is_running_in_offline: false, app_firstLoad: true })
  registry.use([])
  processed = vi.spyOn(prefetch, 'processTabInfo').mockReturnValue(undefined)
  reported = vi.spyOn(connection, 'handle_load_error').mockReturnValue(undefined)
  asked = []
  replies = { ...good }
  vi.stubGlobal('fetch', (address: string) => {
    const url = new URL(address, 'https://player.example/')
    asked.push(url)
    const reply = replies[url.pathname.split('/').at(-1) ?? '']
    if (reply === undefined) return Promise.reject(new TypeError())
    if (typeof reply === 'number') return Promise.resolve(new Response('Oops', { status: reply }))
    return Promise.resolve(new Response(typeof reply === 'string' ? reply : JSON.stringify(reply)))
  })
})

/** Runs the chain; gives how it ended. */
async function start() {
  const asks = asked.length
  processed.mockClear()
  reported.mockClear()
  downloads.getJsonAppearanceInfo()
  await vi.waitFor(() => {
    const isOver =
      processed.mock.calls.length > 0 || reported.mock.calls.some(([, url]) => !url?.includes('getApp'))
    if (!isOver) throw new Error('not yet')
  })
  return {
    asked: asked.slice(asks).length,
    processed: processed.mock.calls.length,
    errors: reported.mock.calls.length,
  }
}

test('asks for one document after the other, with the queries that the services know', async () => {
  expect(await start()).toEqual({ asked: 3, processed: 1, errors: 0 })
  expect(asked.map(({ search }) => search)).toEqual([
    '?appcode=cafe',
    '?exclude_fb=true&exclude_twitter=true&appcode=cafe',
    '?appcode=cafe',
  ])
  expect(state.currency).toEqual({ symbol: '£' })
  expect(local.getItem('about')).toBe(JSON.stringify(good['getAbout.php']))
})

test('tabs have texts for names and ids, whatever the service has sent', async () => {
  replies['getTabs.php'] = { tabs: [null, { tab_id: 7, name: 'page', label: 2027, tab_parent_id: null }] }
  await start()
  expect(state.json_Tab_buf?.tabs).toEqual([{ tab_id: '7', name: 'page', label: '2027', tab_parent_id: '' }])
})

test.each([
  ['no connection', undefined, 1],
  ['an error status', 500, 1],
  ['an empty reply', '', 0],
  ['broken JSON', '{"tabs":[', 0],
  ['an error record', { error: 'Down for maintenance' }, 0],
])('%s: the saved copies serve, and stay', async (name, reply, errors) => {
  await start()
  const copies = () => ['apperance', 'about', 'tabs'].map((key) => local.getItem(key))
  const saved = copies()
  for (const path of Object.keys(good)) replies[path] = reply
  // Business details may hold anything.
  if (name === 'an error record') replies['getAbout.php'] = good['getAbout.php']
  // Older versions have stored it without a namespace.
  localStorage.setItem('directory', '[{}]')
  localiseText.setCountry('US')
  state.show_oddeven = undefined
  expect(await start()).toEqual({ asked: 3, processed: 1, errors })
  expect(state.json_Tab_buf).toEqual(good['getTabs.php'])
  expect(state.show_oddeven).toBe('true')
  expect([state.currency, localiseText.getCountry()]).toEqual([{ symbol: '£' }, 'GB'])
  expect(state.is_running_in_offline).toBe(true)
  expect(copies()).toEqual(saved)
  // Listings are kept for a start without a connection.
  expect(local.getItem('directory') !== null).toBe(errors === 1)
})

test.each([
  ['getAppearance.php', { asked: 3, processed: 1, errors: 1 }],
  ['getAbout.php', { asked: 2, processed: 0, errors: 1 }],
  ['getTabs.php', { asked: 3, processed: 0, errors: 1 }],
])('without a copy of %s', async (path, expected) => {
  for (const reply of [undefined, 500, '', '{', '7', []]) {
    localStorage.clear()
    replies[path] = reply
    expect(await start()).toEqual(expected)
    expect(reported).toHaveBeenCalledWith(true, expect.stringContaining(path))
  }
})

test('a first start does not wait for ever for an answer', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  downloads.getJsonAppearanceInfo()
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  expect(reported).toHaveBeenCalledWith(true, expect.stringContaining('getAppearance.php'))
})

test('a later start on a slow line waits for each answer, for silence only once, and sleeps with the phone', async () => {
  await start()
  const timeOf = async (pause: number, asleep = 0) => {
    vi.stubGlobal('fetch', async (address: string) => {
      await wait(pause)
      const path = new URL(address, 'https://player.example/').pathname.split('/').at(-1) as keyof typeof good
      return new Response(JSON.stringify(good[path]))
    })
    processed.mockClear()
    startLimit.begin()
    vi.setSystemTime(Date.now() + asleep)
    const from = Date.now()
    downloads.getJsonAppearanceInfo()
    while (processed.mock.calls.length === 0) await vi.advanceTimersByTimeAsync(500)
    return Date.now() - from
  }
  vi.useFakeTimers()
  const slow = [await timeOf(3000), await timeOf(3000, 60_000)]
  expect(reported).not.toHaveBeenCalled()
  const silent = await timeOf(100_000)
  vi.useRealTimers()
  expect(slow).toEqual([9000, 9000])
  expect(silent).toBeLessThan(8000)
  expect(reported).toHaveBeenCalledOnce()
})

test('previews may show the look of another app than the one that they play', async () => {
  const appcodes = async () => {
    asked = []
    await start()
    return asked.map(({ searchParams }) => searchParams.get('appcode'))
  }
  settings.appcode = 'group::cafe'
  expect(await appcodes()).toEqual(['cafe', 'group::cafe', 'group::cafe'])
  local.setItem('prechanger_appcode', 'changer')
  local.setItem('admin_appcode', 'null')
  expect((await appcodes())[0]).toBe('cafe')
  local.setItem('admin_appcode', 'other')
  expect((await appcodes())[0]).toBe('other')
  local.setItem('prechanger_appcode', 'before')
  expect((await appcodes())[0]).toBe('cafe')
  local.setItem('previewApp_loginType', 'CRM')
  expect((await appcodes())[0]).toBe('before')
})

test('a build can bring its documents along', async () => {
  const packaged = {
    'appearance.json': good['getAppearance.php'],
    'about.json': good['getAbout.php'],
    'tabs.json': good['getTabs.php'],
  }
  replies = packaged
  settings.useLocalJSON = 1
  expect(await start()).toEqual({ asked: 3, processed: 1, errors: 0 })
  localStorage.clear()
  settings.useLocalJSON = 0
  // The tab list says that the connection is missing, without an alert.
  expect(await start()).toEqual({ asked: 6, processed: 1, errors: 1 })
  expect(reported).toHaveBeenCalledWith(false, expect.stringContaining('getTabs.php'))
})

test('a later start goes on without code that cannot be had, and keeps the copy that it could show', async () => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  const load = () => Promise.reject(new TypeError())
  registry.use([{ name: 'quiz', types: ['quiz'], load }])
  await start()
  const copy = local.getItem('tabs')
  replies['getTabs.php'] = { tabs: [{ tab_id: '2', name: 'quiz', label: 'Quiz', tab_parent_id: '0' }] }
  expect(await start()).toEqual({ asked: 3, processed: 1, errors: 0 })
  expect(state.json_Tab_buf).toEqual(replies['getTabs.php'])
  expect(local.getItem('tabs')).toBe(copy)
})

test('the tab list of a later start waits for its code, and a failed refresh keeps the old one', async () => {
  let arrive = (_: { feature: object }) => {}
  let isOnline = true
  const load = () =>
    isOnline
      ? new Promise<{ feature: object }>((resolve) => (arrive = resolve))
      : Promise.reject(new TypeError())
  registry.use([{ name: 'page', types: ['page'], load }])
  local.setItem('tabs', JSON.stringify(good['getTabs.php']))
  const started = start()
  await vi.waitFor(() => expect(asked).toHaveLength(3))
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(processed).not.toHaveBeenCalled()
  arrive({ feature: {} })
  expect(await started).toEqual({ asked: 3, processed: 1, errors: 0 })

  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  state.app_firstLoad = false
  const list = state.json_Tab_buf
  const refresh = () => new Promise<void>((resolve) => downloads.getJsonTabInfo(false, resolve))
  isOnline = false
  registry.use([{ name: 'page', types: ['page'], load }])
  await refresh()
  // The copy is no better than what is there.
  replies['getTabs.php'] = undefined
  await refresh()
  expect(state.json_Tab_buf).toBe(list)
  expect(processed).toHaveBeenCalledOnce()
  expect(reported).toHaveBeenCalledTimes(2)
})

test('steps that features offer to the start wait for their code', async () => {
  const asked = vi.fn()
  const feature: Feature = {
    calls: {
      checkLocaleSettings: () => asked('locale'),
      initPushNotifications: () => asked('push'),
      setOpeningTimes: (details, holiday) => asked(details, holiday),
    },
  }
  replies['getAbout.php'] = { opening_times_details: 'week', opening_times_holiday: 'closed' }
  registry.use([{ name: 'page', types: ['page'], load: () => Promise.resolve({ feature }) }])
  local.setItem('tabs', JSON.stringify(good['getTabs.php']))
  await start()
  expect(asked.mock.calls).toEqual([['push'], ['locale'], ['week', 'closed']])
})
