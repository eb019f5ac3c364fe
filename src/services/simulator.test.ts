import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { alerts } from '../ui/alerts.ts'
import { calls } from '../core/calls.ts'
import { settings } from '../core/settings.ts'
import { Communicator, Warning } from './simulator.ts'
import { state } from '../core/state.ts'

const origin = 'https://builder.example'

beforeEach(() => {
  settings.SIM_browser = true
  settings.previewOrigins = [origin]
})
afterEach(() => {
  settings.SIM_browser = false
  settings.previewOrigins = []
})

function receive(data: unknown, from = origin): void {
  window.dispatchEvent(new MessageEvent('message', { data, origin: from }))
}

test('obeys the builder and nobody else', () => {
  const done: unknown[] = []
  Object.assign(calls, {
    selectTab: (id: string) => done.push(id),
    changeToTabType: (type: string) => done.push(type),
    showSideMenu: () => done.push('menu'),
  })
  const link = new Communicator().on('constructor', ({ event }) => done.push(event))
  settings.SIM_browser = false
  link.init()
  receive({ event: 'changeToTab', tab_id: '1' })
  settings.SIM_browser = true
  link.init()
  receive({ event: 'changeToTab', tab_id: '1' }, 'https://elsewhere.example')
  receive(null)
  receive({ event: 'openNavigation' })
  expect(done).toEqual([])

  receive({ event: 'changeToTab', tab_id: '7', tab_type: 'menu' })
  receive({ event: 'constructor' })
  expect(done).toEqual(['7', 'menu', 'constructor'])
  expect(state).toMatchObject({ previewStateTabId: '7', previewStateTabType: 'menu' })
})

test('tells the page around the player, if there is one', () => {
  const postMessage = vi.fn()
  const link = new Communicator()
  link.sendMessage({ event: 'previewReady' })
  vi.spyOn(window, 'parent', 'get').mockReturnValue({ postMessage } as unknown as Window)
  window.name = 'frame-1'
  link.sendMessage({ event: 'previewReady' })
  expect(postMessage.mock.calls).toEqual([[{ event: 'previewReady', sourceName: 'frame-1' }, '*']])

  // What a tab holds is for the builder only.
  for (const around of ['https://elsewhere.example', origin]) {
    vi.spyOn(document, 'referrer', 'get').mockReturnValue(`${around}/page`)
    link.sendMessage({ event: 'tabChange' }, { tab_data: 1 })
  }
  expect(postMessage.mock.calls.slice(1)).toEqual([
    [{ event: 'tabChange', sourceName: 'frame-1' }, '*'],
    [{ event: 'tabChange', tab_data: 1, sourceName: 'frame-1' }, origin],
  ])
})

test('stops what only a phone can do', () => {
  const box = vi.spyOn(alerts, 'MessageBox').mockImplementation(function () {})
  const warning = new Warning()
  warning.setSuppressWarningLevel(warning.ABOUT)
  expect(warning.show({ origin: warning.ABOUT })).toBe(true)
  expect(box).not.toHaveBeenCalled()
  const callback = vi.fn()
  expect(warning.show({ origin: warning.MAIL_TO, callback })).toBe(true)
  expect(box.mock.calls[0]?.[0]).toMatchObject({ title: 'Action Not Supported' })
  box.mock.calls[0]?.[0]?.callback?.('ok')
  expect(callback).toHaveBeenCalledOnce()
  settings.SIM_browser = false
  expect(warning.show()).toBe(false)
})
