import { beforeEach, expect, test, vi } from 'vitest'
import { appState } from '../core/appState.ts'
import { local } from '../core/local.ts'
import { errors } from '../core/errors.ts'
import { registry } from '../core/registry.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { state } from '../core/state.ts'
import { Analytics } from '../services/analytics.ts'
import { dispatch } from '../shell/dispatch.ts'
import { navigate } from '../shell/navigate.ts'
import { feature, page, startTestApp } from '../shell/testApp.fixture.ts'
import { localiseText } from '../ui/localiseText.ts'
import { init } from './init.ts'
import { pendingActions } from './pendingActions.ts'
import { position } from '../services/position.ts'

beforeEach(() => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  vi.spyOn(position, 'getLocation').mockReturnValue(undefined)
  vi.spyOn(console, 'warn').mockReturnValue(undefined)
  vi.spyOn(console, 'log').mockReturnValue(undefined)
})

test('opens the home tab, tells of it once, and keeps the tab that the user left', async () => {
  const home = page('2', { name: 'index', label: 'Home' })
  await startTestApp([page('1'), home])
  registry.use([
    {
      name: 'test',
      types: [],
      isCommon: true,
      load: () =>
        Promise.resolve({
          feature: {
            tabTypes: { ...feature.tabTypes, index: feature.tabTypes!.page! },
            restore: () => {
              throw new Error('damaged')
            },
          },
        }),
    },
  ])
  await registry.loadCommon()
  local.setItem('refresh_tabChange', 'left')
  local.setItem('prev_orders', '[{}]')
  const tracked = vi.spyOn(Analytics, 'trackTabSwitch').mockReturnValue(undefined)
  const told = vi.spyOn(simulatorCommunicator, 'sendMessage').mockReturnValue(undefined)
  const isExpired = vi.spyOn(appState, 'hasRestoreStateExpired')
  const reported = vi.spyOn(errors, 'report').mockReturnValue()
  init.init()
  expect(reported).toHaveBeenCalledOnce()
  expect(state.mainApp?.activeItem?.tabType).toBe('index')
  expect(local.getItem('refresh_tabChange')).toBe('left')
  expect(isExpired).toHaveReturnedWith(true)
  expect(tracked).toHaveBeenLastCalledWith('Home', '2')
  expect(told).toHaveBeenCalledWith({ event: 'tabChange', tabId: '2' }, { tab_data: home })
  expect(local.getItem('first_offer_redeemed')).toBe('true')
  expect(state.app.isReady).toBe(false)
  await vi.waitFor(() => expect(state.app.isReady).toBe(true))
})

test('side navigation opens its first entry, and over it what the native shell has asked for', async () => {
  const more = page('more', { name: 'more', pages: [page('1'), page('2')] })
  await startTestApp([more], { navigation: 'side' })
  const shown = vi.spyOn(dispatch, 'showWidget').mockReturnValue(undefined)
  const tracked = vi.spyOn(Analytics, 'trackTabSwitch').mockReturnValue(undefined)
  state.app_ready = true
  vi.stubGlobal('app_pendingActions', [{ name: 'openTab', args: ['2'] }])
  init.init()
  expect(shown.mock.calls.map(([tab]) => tab)).toEqual(more.pages)
  expect(tracked).not.toHaveBeenCalled()
  expect(state.json_AboutInfo?.no_about_btn).toBe('true')
})

test('the more tab has the name that the owner’s texts give it, also when they came after the tab list', async () => {
  const more = page('more', { label: 'More' })
  await startTestApp([page('1'), more])
  state.global_more_tab = more
  localiseText.setLanguageStrings({ 'tabbar|tab|more': { custom: 'the rest' } })
  init.init()
  expect(state.mainApp?.tabBar.el.textContent).toContain('The Rest')
})

test('what the native shell asked for too early runs once the phone is ready; the rest stays', () => {
  const selected = vi.spyOn(navigate, 'selectTab').mockImplementation((tab) => {
    if (tab === '8') throw new Error('No such tab')
    return undefined
  })
  const broken = { name: 'openTab', args: ['8'] }
  const asked = [null, broken, { name: 'constructor' }, { name: 'openTab', args: ['7'] }]
  const shell = globalThis as { app_pendingActions?: unknown }
  shell.app_pendingActions = asked
  state.app_ready = false
  pendingActions.processAppPendingActions()
  expect(shell.app_pendingActions).toBe(asked)
  state.app_ready = true
  pendingActions.processAppPendingActions()
  expect(selected).toHaveBeenLastCalledWith('7')
  expect(shell.app_pendingActions).toEqual([null, broken, { name: 'constructor' }])
  delete shell.app_pendingActions
})
