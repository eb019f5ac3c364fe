import { beforeEach, expect, test, vi } from 'vitest'
import { arrivals } from '../core/arrivals.ts'
import { local } from '../core/local.ts'
import { registry } from '../core/registry.ts'
import { state } from '../core/state.ts'
import { alerts } from '../ui/alerts.ts'
import { localiseText } from '../ui/localiseText.ts'
import { init } from './init.ts'
import { endStart, readiness } from './readiness.ts'
import { connection } from '../services/connection.ts'

/** What the first feature still waits for. */
let missing: string | undefined
let hasTexts: boolean
let logged: unknown[]

beforeEach(async () => {
  vi.useFakeTimers()
  localStorage.clear()
  document.body.replaceChildren()
  // Movements end at once.
  Object.assign(Element.prototype, { animate: undefined })
  logged = []
  vi.spyOn(console, 'log').mockImplementation((line) => void logged.push(line))
  hasTexts = true
  vi.spyOn(localiseText, 'isReady').mockImplementation(() => hasTexts)
  Object.assign(state, {
    json_AboutInfo: {},
    json_AppearanceInfo: {},
    json_TabInfo: { tabs: [{}] },
    app_loading_timout: 15,
  })
  missing = undefined
  registry.use([
    {
      name: 'test',
      types: [],
      isCommon: true,
      load: () => Promise.resolve({ feature: { missing: () => missing } }),
    },
  ])
  await registry.loadCommon()
})

test('looks every second for what is missing, and starts the app once it is there', async () => {
  const started = vi.spyOn(init, 'init').mockReturnValue(undefined)
  hasTexts = false
  state.json_AppearanceInfo = null
  missing = 'loading menu'
  readiness.wait_loading_data()
  state.json_AppearanceInfo = {}
  await vi.advanceTimersByTimeAsync(1000)
  missing = undefined
  await vi.advanceTimersByTimeAsync(1000)
  expect(started).not.toHaveBeenCalled()
  // What arrives does not wait for the next look.
  hasTexts = true
  arrivals.tell()
  await vi.advanceTimersByTimeAsync(0)
  expect(started).toHaveBeenCalledOnce()
  expect(logged).toEqual(['loading about/appearance', 'loading menu', 'loading LocaliseText'])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(started).toHaveBeenCalledOnce()
})

test('the fifteenth look in vain offers another try, and in a preview the way out of it', async () => {
  state.json_AppearanceInfo = null
  const buttons = () => [...document.querySelectorAll('button')].map(({ textContent }) => textContent.trim())
  readiness.wait_loading_data()
  await vi.advanceTimersByTimeAsync(13_999)
  expect(document.body.textContent).not.toContain('Connection Error')
  await vi.advanceTimersByTimeAsync(2)
  expect(document.body.textContent).toContain(
    'The required data could not be downloaded. Please try again later.',
  )
  expect(buttons()).toEqual(['Retry'])

  document.body.replaceChildren()
  state.app_loading_timout = 1
  local.setItem('last_appcode', 'changer')
  readiness.wait_loading_data()
  vi.advanceTimersByTime(1)
  expect(buttons()).toEqual(['Cancel', 'Retry'])
})

test('data that is silent or refused closes no app', async () => {
  const started = vi.spyOn(init, 'init').mockReturnValue(undefined)
  missing = 'loading menu'
  readiness.wait_loading_data()
  await vi.advanceTimersByTimeAsync(13_999)
  expect(started).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(started).toHaveBeenCalledOnce()

  state.app_loading_timout = 15
  let refuse = () => {}
  const prefetch = () => new Promise<void>((resolve) => (refuse = resolve))
  const load = () => Promise.resolve({ feature: { prefetch, missing: () => missing } })
  registry.use([{ name: 'menu', types: ['menu'], load }])
  await registry.loadFor(['menu'])
  registry.prefetch([{ name: 'menu', tab_id: '1', tab_parent_id: '0', label: 'Menu' }])
  readiness.wait_loading_data()
  expect(started).toHaveBeenCalledOnce()
  refuse()
  await vi.advanceTimersByTimeAsync(0)
  expect(started).toHaveBeenCalledTimes(2)
})

test('a start that has given up tells when the connection is back, but not over the way out of a preview', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('{}')))
  for (const [player, message] of [
    ['cafe', 'Internet connection found, switch to online mode?'],
    ['changer', 'The required data could not be downloaded. Please try again later.'],
  ] as const) {
    Object.assign(state, { load_error_timer: false, app_firstLoad: true, app_loading_timout: 1 })
    state.json_AboutInfo = null
    local.setItem('last_appcode', player)
    readiness.wait_loading_data()
    connection.handle_load_error(false, 'https://service.example/a')
    await vi.advanceTimersByTimeAsync(10_000)
    expect(document.querySelector('.x-messagebox-message')?.textContent).toBe(message)
    expect(document.querySelectorAll('.x-messagebox-message')).toHaveLength(1)
  }
})

test('a start that gives up once the connection is back does not say that it is lost', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('{}')))
  state.load_error_timer = false
  endStart('https://service.example/a')
  await vi.advanceTimersByTimeAsync(20_000)
  const messages = [...document.querySelectorAll('.x-messagebox-message')].map((one) => one.textContent)
  expect(messages).toEqual(['Internet connection found, switch to online mode?'])
})

test('the first lost connection alerts and asks until it is back; later ones do nothing', async () => {
  const alert = vi.spyOn(alerts, 'alert').mockReturnValue(null)
  const asked = vi.fn(() => Promise.reject<Response>(new TypeError()))
  vi.stubGlobal('fetch', asked)
  state.load_error_timer = false
  connection.handle_load_error(true, 'https://service.example/a')
  connection.handle_load_error(true, 'https://service.example/b')
  expect(alert).toHaveBeenCalledExactlyOnceWith(
    'Internet Connection Required',
    'Please make sure you have a data connection.',
  )
  await vi.advanceTimersByTimeAsync(4000)
  expect(document.body.textContent).toBe('')
  asked.mockImplementation(() => Promise.resolve(new Response('{}')))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(document.body.textContent).toContain('Internet connection found, switch to online mode?')
  connection.handle_load_error(true, 'https://service.example/a')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(asked.mock.calls).toHaveLength(3)
  expect(asked).toHaveBeenCalledWith('https://service.example/a', expect.anything())
})
