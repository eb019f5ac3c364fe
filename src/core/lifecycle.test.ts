import { beforeEach, expect, test, vi } from 'vitest'
import { State } from './appState.ts'
import { AppStatusReactor } from './appStatus.ts'
import { InitTasks } from './initTasks.ts'
import { calls } from './calls.ts'
import { state } from './state.ts'
import type { Tab } from './types.ts'
import { version } from './version.ts'

const tab = (tab_id: string, name = 'blobview') => ({ tab_id, name, label: '', tab_parent_id: 0 }) as Tab

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 9, 7, 3) })
  return () => vi.useRealTimers()
})

test('tasks wait for the turn after the initialisation, later ones run at once', () => {
  const tasks = new InitTasks()
  const ran: string[] = []
  const task = (ref: string, fn = () => void ran.push(ref)) => tasks.runAfter({ ref, fn })
  task('a', () => {
    ran.push('a')
    task('inner')
  })
  task('b')
  tasks.appInitCompleted()
  expect(ran).toEqual([])
  vi.runAllTimers()
  task('late')
  expect(ran).toEqual(['a', 'b', 'inner', 'late'])
})

test('app states come from the phone and from the queue of the shell, each change once', () => {
  const reactor = new AppStatusReactor()
  const seen: unknown[] = []
  for (const name of ['state_updated', 'state_updated_launched', 'state_updated_active']) {
    reactor.on(name, ({ type }, { appState }) => seen.push([type, appState.previous, appState.current]))
  }
  vi.stubGlobal('vl_appStatusReactor_queue', [{ current: 'launched' }, null, { current: 'active' }])
  reactor.start()
  reactor.process()
  expect(seen).toEqual([
    ['state_updated', 'none', 'launched'],
    ['state_updated_launched', 'none', 'launched'],
    ['state_updated', 'launched', 'active'],
    ['state_updated_active', 'launched', 'active'],
  ])
  document.dispatchEvent(new Event('resume'))
  expect(seen).toHaveLength(4)
  document.dispatchEvent(new Event('pause'))
  vi.advanceTimersByTime(50)
  // A browser's own word for a page that it has woken.
  document.dispatchEvent(Object.assign(new Event('resume'), { isTrusted: true }))
  expect(reactor.appState.current).toBe('inactive')
  expect(reactor.timeSinceUpdate()).toBe(50)
})

test('every tab change is kept for a quick return', () => {
  const kept = vi.fn()
  Object.assign(calls, { cacheTabChange: kept, getHomeTab: () => false, getFirstTab: () => tab('1') })
  const app = new State()
  expect(app.hasRestoreStateExpired()).toBe(true)
  app.setTab(tab('5'))
  expect(kept).toHaveBeenLastCalledWith({
    appcode: 'trelvosk',
    tab: '5',
    openTiers: true,
    expiry: new Date(2024, 2, 5, 9, 12, 3),
  })
  expect(app.getLastInteractionTime()).toBe('2024-03-05 09:07:03')
  app.pushChildTab(tab('', 'about'))
  app.popChildTab()
  app.popChildTab()
  expect(kept.mock.calls.map(([change]) => (change as { tab: string }).tab)).toEqual(['5', 'about', '5', '1'])
  vi.advanceTimersByTime(5 * 60_000)
  expect(app.hasRestoreStateExpired()).toBe(false)
  vi.advanceTimersByTime(1000)
  expect(app.hasRestoreStateExpired()).toBe(true)
})

test('what the player opens by itself at the start is not kept', () => {
  const kept = vi.fn()
  calls.cacheTabChange = kept
  const app = new State()
  app.quietly(() => app.setTab(tab('5')))
  state.app.appearance = { navigation_type: 'side' } as typeof state.app.appearance
  new State().setTab(tab('6'))
  expect(kept).not.toHaveBeenCalled()
  app.setTab(tab('7'))
  expect(kept).toHaveBeenCalledOnce()
  state.app.appearance = undefined
})

test('versions compare part by part', () => {
  expect(version.toNumber()).toBeCloseTo(6.2102, 10)
  expect(
    ['2.6.0', '2.10.1', '3.0.0', '3.0.1'].map((v) => version.withinVersions('2.6.0', '3.0.0', v)),
  ).toEqual([true, true, true, false])
  expect(version.toNumber('7.0')).toBe(version.toNumber('7.0.0'))
  expect(version.equalToOrAboveVersion('13.0.0', undefined)).toBeNull()
  expect(version.equalToOrAboveVersion('7.0.0', 'unknown')).toBe(false)
})
