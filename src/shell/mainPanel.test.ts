import { beforeEach, describe, expect, it, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { widgetMode } from '../core/widgetMode.ts'
import { Panel, Toolbar, type TabPanel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { dispatch } from './dispatch.ts'
import { logOut } from './logOut.ts'
import { mainPanel } from './mainPanel.ts'
import { sideMenu } from './sideMenu.ts'
import { asked, feature, openTestApp, page, startTestApp } from './testApp.fixture.ts'

/** Titles of the cards in sight. */
const shown = (panel: TabPanel) =>
  panel.items.filter((card) => card.isVisible()).map((card) => (card as Panel).title)

beforeEach(() => {
  vi.spyOn(userSession, 'isLoggedIn').mockReturnValue(false)
})

describe('the cards of the bar', () => {
  it('know their tabs though some tabs give no card, also after a refresh', async () => {
    const panel = await openTestApp([
      page('1', { name: 'contacts' }),
      page('2'),
      page('3', { tab_locked: '1' }),
    ])
    expect(panel.items.map((card) => mainPanel.tabOf(card)?.tab_id)).toEqual(['2', '3'])
    const fresh = page('3', { label: 'New' })
    state.json_TabInfo = { tabs: [page('9'), fresh] }
    expect(mainPanel.tabOf(panel.items[1])).toBe(fresh)
    expect(mainPanel.tabOf(panel.items[0])?.tab_id).toBe('2')
    expect(mainPanel.cardOf(fresh)).toBe(panel.items[1])
  })

  it('outlive a child panel of the same widget', async () => {
    const panel = await openTestApp([page('1'), page('2')])
    dispatch.showWidget(page('2'))
    expect(panel.items[1]?.destroyed).toBe(false)
  })
})

describe('the lock of the whole app', () => {
  it.each([
    ['its own setting', { app_locked: '1' }, [page('1')], true, false],
    ['its own setting and its first tab', { app_locked: '1' }, [page('1', { tab_locked: '1' })], true, '1'],
    ['its home tab', {}, [page('1'), page('2', { name: 'index', tab_locked: '1' })], true, '2'],
    ['its first tab', {}, [page('1', { tab_locked: '2' }), page('2', { name: 'index' })], true, '1'],
    ['no other tab', { app_locked: '0' }, [page('1'), page('2', { tab_locked: '1' })], false, false],
  ])('comes from %s', async (_from, about, tabs, isLocked, lockedBy) => {
    await startTestApp(tabs)
    state.json_AboutInfo = about
    mainPanel.determineMainLocked()
    expect(state.main_locked).toBe(isLocked)
    expect(state.main_locked_panel && state.main_locked_panel.tab_id).toBe(lockedBy)
  })
})

it('the ordering widget has the menu that stands in a group', () => {
  widgetMode.mode = 'widget-ordering'
  const tabs = [page('1', { name: 'tier' }), page('2', { name: 'menu', tab_parent_id: '1' })]
  expect(mainPanel.tabsOfMode(tabs)).toEqual([page('2', { name: 'menu', tab_parent_id: '0' })])
  const members = page('3', { name: 'tier', tab_locked: '1' })
  const inner = [
    page('4', { name: 'tier', tab_parent_id: '3' }),
    page('5', { name: 'menu', tab_parent_id: '4' }),
  ]
  expect(mainPanel.tabsOfMode([page('6'), members, ...inner])).toMatchObject([
    { tab_id: '5', tab_locked: '1' },
  ])
  widgetMode.mode = null
})

it('a card whose tab has a login of its own asks for it at the start, after a switch and after a logout', async () => {
  vi.useFakeTimers()
  const ask = (calls.openTabLogin = vi.fn())
  const panel = await openTestApp([page('1', { login_api: '{}' }), page('2')])
  const go = (position: number) => () => panel.setActiveItem(position)
  const start = () => {}
  const timesAsked = [start, logOut, go(1), logOut, go(1), go(0)].map((step) => {
    ask.mockClear()
    step()
    vi.runAllTimers()
    return ask.mock.calls.length
  })
  expect(timesAsked).toEqual([1, 1, 0, 1, 0, 1])
  vi.useRealTimers()
})

describe('a tab switch', () => {
  it('closes what the old tab has left open, then tells the features', async () => {
    const panel = await openTestApp([page('1'), page('2')])
    const open = () => new Panel({ fullscreen: true }).show()
    const cart = (state.cart_panel = open())
    const detail = open()
    state.childPanels = [detail]
    const told = vi.fn((..._cards: unknown[]) => expect([cart.shown, detail.shown]).toEqual([false, false]))
    feature.onTabSwitch = (to, from) => void told(to, from)
    vi.useFakeTimers()
    panel.setActiveItem(1)
    expect(told).toHaveBeenCalledWith(panel.items[1], panel.items[0])
    expect(shown(panel)).toEqual(['Page 2'])
    expect([detail.shown, detail.destroyed]).toEqual([false, false])
    vi.advanceTimersByTime(900)
    expect(detail.destroyed).toBe(true)
    vi.useRealTimers()
    delete feature.onTabSwitch
  })

  it('is refused by a locked tab until the login', async () => {
    const panel = await openTestApp([page('1'), page('2', { tab_locked: '1' })])
    asked.length = 0
    panel.setActiveItem(1)
    expect(asked.map(({ lockedTab }) => lockedTab && lockedTab.tab_id)).toEqual(['2'])
    expect(shown(panel)).toEqual(['Page 1'])
    vi.spyOn(userSession, 'isLoggedIn').mockReturnValue(true)
    panel.setActiveItem(1)
    expect(shown(panel)).toEqual(['Page 2'])
  })

  it('to the card on show closes what is open over it', async () => {
    const panel = await openTestApp([page('1'), page('2')])
    dispatch.showWidget(page('3'))
    state.moreTabStack = ['1', '3']
    panel.tabOf(panel.items[0])?.el.click()
    expect((state.active_panel as Panel).isVisible()).toBe(false)
    expect([shown(panel), state.moreTabStack]).toEqual([['Page 1'], []])
  })

  it('to the logout card logs out and leaves the old card in sight', async () => {
    vi.spyOn(userSession, 'isLoggedIn').mockReturnValue(true)
    await startTestApp([page('1'), page('2')])
    state.lock_is_in_app = true
    const panel = mainPanel.createMainPanel()
    const logout = panel.items[2]
    const button = panel.tabOf(logout)
    expect(button?.shown).toBe(true)
    const logOut = vi.spyOn(sideMenu, 'logout_clear_list').mockReturnValue()
    vi.useFakeTimers()
    panel.setActiveItem(2)
    expect(shown(panel)).toEqual(['Page 1'])
    expect(button?.shown).toBe(false)
    expect(logOut).not.toHaveBeenCalled()
    vi.advanceTimersByTime(0)
    expect(logOut).toHaveBeenCalledWith('yes')
    vi.useRealTimers()
  })

  it('gives the shared title bar the buttons of the new tab, and those of the first one at the start', async () => {
    feature.tabTypes!.page!.buttons = (tab) =>
      tab?.tab_id === '3' ? undefined : [{ xtype: 'button', text: `Redeem ${tab?.tab_id}` }]
    const panel = await openTestApp([page('1'), page('2'), page('3')])
    const bar = panel.docked[0] as Toolbar
    const texts = [0, 1, 2, 0].map((position) => {
      panel.setActiveItem(position)
      return bar.items.map(({ el }) => el.textContent?.trim())
    })
    expect(texts).toEqual([['Redeem 1'], ['Redeem 2'], ['', 'About'], ['Redeem 1']])
    delete feature.tabTypes!.page!.buttons
  })

  it('hides the shared title bar above a card with its own', async () => {
    feature.tabTypes!.titled = {
      bar: () => ({ title: 'Own', dockedItems: [{ xtype: 'toolbar', title: 'Own' }] }),
    }
    const panel = await openTestApp([
      page('1'),
      page('2', { name: 'titled' }),
      page('3', { tab_locked: '1' }),
    ])
    const isShown = () => panel.docked[0]?.isVisible()
    panel.setActiveItem(1)
    expect(isShown()).toBe(false)
    // Refused.
    panel.setActiveItem(2)
    expect(isShown()).toBe(false)
    panel.setActiveItem(0)
    expect(isShown()).toBe(true)
  })
})
