import { beforeEach, describe, expect, it, vi } from 'vitest'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { protectedStore } from '../core/protectedStore.ts'
import { state } from '../core/state.ts'
import type { List, Panel } from '../screen/index.ts'
import type { Tab } from '../core/types.ts'
import { userSession } from '../services/session.ts'
import { dispatch, type Container } from './dispatch.ts'
import { logoutEntry } from './logoutEntry.ts'
import { mainPanel } from './mainPanel.ts'
import { showMore } from './showMore.ts'
import { sideMenu } from './sideMenu.ts'
import { asked, page, startTestApp } from './testApp.fixture.ts'
import { tiers } from './tiers.ts'

const history = page('4', { name: 'quizHistory' })
const tier = page('3', { name: 'tier', pages: [page('30'), page('31', { name: 'silent', tab_locked: '1' })] })

beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(userSession, 'isLoggedIn').mockReturnValue(false)
  const barOnly = { bar: () => undefined }
  await startTestApp([page('1'), tier], { features: [{ tabTypes: { barOnly } }] })
  mainPanel.createMainPanel()
  asked.length = 0
  vi.runAllTimers()
})

describe('a tab in a list', () => {
  it('becomes the active panel; opened again it takes the place of the first', () => {
    dispatch.showWidget(page('30'))
    const first = state.active_panel as Panel
    dispatch.showWidget(page('30'))
    expect(state.active_panel).not.toBe(first)
    expect([first.destroyed, state.prev_active_panel === first]).toEqual([true, true])
  })

  it('leaves the page of the side menu below what was opened from it, also when its own tab is', async () => {
    const note = { list: (tab: Tab) => showMore({ title: tab.label }, { tab }) }
    await startTestApp([page('more')], { navigation: 'side', features: [{ tabTypes: { note } }] })
    mainPanel.createMainPanel()
    const open = (tab_id: string, container?: Container) => {
      dispatch.showWidget(page(tab_id, { name: 'note' }), container)
      vi.runAllTimers()
      return state.active_panel as Panel
    }
    const pages = [open('30', { isSideMenu: true }), open('31'), open('30'), open('31')]
    expect(pages.map(({ destroyed }) => destroyed)).toEqual([false, true, false, false])
  })

  it('leaves the side menu to go on from when it has opened outside the app, until there is a page', async () => {
    await startTestApp([page('more', { name: 'more' })], { navigation: 'side' })
    mainPanel.createMainPanel()
    dispatch.showWidget(page('30', { name: 'silent' }))
    sideMenu.hideSideMenu()
    expect(state.sideMenu?.isVisible()).toBe(true)
    dispatch.showWidget(page('31'), { isSideMenu: true })
    vi.runAllTimers()
    expect(state.sideMenu?.isVisible()).toBe(false)
  })

  it('opens under its lock screen', () => {
    expect(dispatch.showWidget(page('32', { tab_locked: '1' }))).toBe(false)
    expect(asked.at(-1)?.lockedTabPanel).toBe(state.active_panel)
  })

  it('with a login of its own asks for it behind the introduction, as long as the phone lacks the password', () => {
    const ask = (calls.openTabLogin = vi.fn())
    const tab = page('32', { login_api: '{}' })
    const afterIntro: (() => void)[] = []
    const introLogin = { addCallback: (callback: () => void) => afterIntro.push(callback) }
    Object.assign(state, { hasIntroLogin: true, introLogin })
    // Some services know their users by the password alone.
    local.setItem('login_user', '')
    dispatch.showWidget(tab)
    vi.runAllTimers()
    expect(ask).not.toHaveBeenCalled()
    Object.assign(state, { hasIntroLogin: false, introLogin: false })
    for (const callback of afterIntro) callback()
    vi.runAllTimers()
    expect(ask).toHaveBeenCalledOnce()

    void protectedStore.setItem('login_password', 'scone')
    dispatch.showWidget(tab)
    vi.runAllTimers()
    expect(ask).toHaveBeenCalledOnce()
  })

  it('that shows nothing changes nothing and asks for no login', () => {
    dispatch.showWidget(page('30'))
    const panel = state.active_panel
    tiers.showBridgeChildPanelTab(page('31', { name: 'silent', tab_locked: '1' }), {})
    expect([state.active_panel, state.prev_active_panel]).toEqual([panel, undefined])
    expect([state.moreTabStack, asked]).toEqual([[], []])
  })
})

describe('a list of tabs', () => {
  const listIn = (panel: Panel) => panel.items.at(-1) as List<Tab>

  it('takes one tap a second, over all lists', () => {
    const list = listIn(tiers.createBridgePanel('Tier', { tab: tier }))
    const showWidget = vi.spyOn(dispatch, 'showWidget').mockReturnValue(undefined)
    list.getRow(0)?.click()
    list.getRow(1)?.click()
    expect(showWidget.mock.calls.map(([tab]) => tab.tab_id)).toEqual(['30'])
    vi.advanceTimersByTime(1000)
    list.getRow(1)?.click()
    expect(showWidget).toHaveBeenCalledTimes(2)
  })

  it('takes up the new more list, with the logout entry at its end once', () => {
    const more = page('more', { name: 'more', pages: [page('5')] })
    const panel = tiers.createBridgePanel('More', { tab: more, isMainTab: true })
    state.more_tab_panel = panel
    state.lock_is_in_app = true
    state.app.tabs = { hasMore: true }
    vi.spyOn(userSession, 'isLoggedIn').mockReturnValue(true)
    state.global_more_tab = { ...more, pages: [page('6'), page('7')] }
    // The owner has put the only entry on the bar, and new tabs beside it: there are no cards for them. Two of them show
    // nothing when they are opened from a list.
    const dead = [page('9', { name: 'contacts' }), page('10', { name: 'barOnly' })]
    const group = page('11', { name: 'tier' })
    state.json_TabInfo = { tabs: [page('5'), page('8'), ...dead, group, state.global_more_tab] }
    state.reloadFn.more?.fn?.()
    logoutEntry.show()
    const rows = (panel.items.at(-1) as List<Tab>).store.all()
    expect(rows.map((tab) => tab.tab_id || tab.name)).toEqual(['5', '8', '11', '6', '7', 'logout'])
  })
})

it('finds a child tab before a later top-level one', () => {
  const tabs = [{ ...tier, pages: [history] }, page('5', { name: 'quizHistory', label: 'Old' })]
  expect(dispatch.findTab(tabs, 'quizHistory')).toBe(history)
  expect(dispatch.findTab(tabs, 'quizHistory', 'Old')).toBe(tabs[1])
  expect(dispatch.findTabById(tabs, history.tab_id)).toBeUndefined()
  expect(dispatch.findTabById(tabs, 5)).toBe(tabs[1])
})
