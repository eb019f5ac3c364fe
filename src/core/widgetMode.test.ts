import { expect, test, vi } from 'vitest'
import { calls } from './calls.ts'
import type { Tab } from './types.ts'
import { WidgetMode } from './widgetMode.ts'

const tabs = ['home', 'account', 'menu', 'tier', 'cart'].map((name) => ({ name }) as Tab)
const names = (mode: WidgetMode) => mode.applyModeToTabs(tabs).map((tab) => tab.name)
const app = { navigation_type: 'side', page_colour: '#123456', own: 1 }

test('the ordering widget', () => {
  const mode = new WidgetMode('http://a.test/?x=1&MODE=widget-ordering#end')
  expect(names(mode)).toEqual(['account', 'menu', 'cart'])
  expect(mode.applyModeToAppearance(app)).toEqual({ ...app, navigation_type: 'tabbar' })
  expect([mode.shouldBypassInstallScreen(), mode.shouldAllowLandscape()]).toEqual([1, 1])
})

test.each(['', '?mode=Widget-Ordering', '?mode=constructor', '?external-nav=true', '?external-nav=0'])(
  'an address with "%s" changes nothing',
  (query) => {
    const mode = new WidgetMode(`http://a.test/${query}`)
    expect(names(mode)).toHaveLength(tabs.length)
    expect(mode.applyModeToAppearance(app)).toEqual(app)
    expect([mode.shouldBypassInstallScreen(), mode.shouldAllowLandscape()]).toEqual([null, null])
    expect(mode.forceInitCommunicator()).toBe(false)
  },
)

test('navigation by the embedding page wins over the mode', () => {
  const mode = new WidgetMode('http://a.test/?external-nav=1&mode=widget-ordering')
  expect(mode.applyModeToAppearance(app).navigation_type).toBe('external')
  expect(mode.forceInitCommunicator() && mode.hideTabs()).toBe(true)
  calls.tabBarVisible = vi.fn()
  mode.hideNavIfExternal()
  expect(calls.tabBarVisible).toHaveBeenCalledWith(false)
  delete calls.tabBarVisible
})

test('neutral colours replace those of the app', () => {
  const mode = new WidgetMode('http://a.test/?force-neutral-colors=1')
  expect(mode.applyModeToAppearance(app)).toMatchObject({
    page_colour: '#ffffff',
    navigation_type: 'tabbar',
    own: 1,
  })
  expect(mode.applyModeToAboutInfo({ about_header_title: 'Café', business_name: 'Café' })).toEqual({
    about_header_title: '',
    business_name: 'Café',
  })
  expect(app.page_colour).toBe('#123456')
})
