import { beforeEach, describe, expect, it, vi, type MockInstance } from 'vitest'
import { appState } from '../core/appState.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { simulatorCommunicator } from '../services/simulator.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { List, Panel, Store, TabPanel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { lock } from './lock.ts'
import { childPanels, noteStep } from './page.ts'
import { mainPanel } from './mainPanel.ts'
import { navigationStack } from './navigationStack.ts'
import { sideMenu } from './sideMenu.ts'
import { useNavigation } from './testApp.fixture.ts'
import { tiers } from './tiers.ts'

/** Opens a panel as the dispatch does, and lets the next turn come. */
function open(name: string, fromSideMenu = false): Panel {
  childPanels.updateBackButtonAttributes(fromSideMenu)
  state.prev_active_panel = state.active_panel
  const button = { xtype: 'button' as const, cls: state.backButtonCls }
  const panel = new Panel({ itemId: name, fullscreen: true, items: [button] })
  childPanels.showMorePanel(panel)
  state.active_panel = panel
  if (fromSideMenu) navigationStack.reset()
  navigationStack.addItem(panel)
  noteStep(panel, { tab_id: '2' } as Tab)
  vi.runAllTimers()
  return panel
}

const isPage = (panel: Panel) => panel.el.querySelector('.button-burger') !== null

beforeEach(() => {
  vi.useFakeTimers()
  // Without it, every movement ends at once.
  Element.prototype.animate = undefined as never
  appState.tabs = [{} as Tab, {} as Tab]
  document.body.replaceChildren()
  localStorage.clear()
  useNavigation('side')
  state.active_panel = state.prev_active_panel = undefined
  state.backButtonHtml = ''
  state.moreTabStack = []
  state.hasIntroLogin = false
  state.sideMenu = new Panel({ fullscreen: true })
  navigationStack.items = []
})

describe('pages beside the side menu', () => {
  it('start with a burger; what opens from them has a way back', () => {
    const page = open('page')
    const child = open('child')
    expect([page, child].map(isPage)).toEqual([true, false])
    expect([page, child].map((panel) => panel.isVisible())).toEqual([true, true])

    const sent = vi.spyOn(simulatorCommunicator, 'sendMessage')
    state.moreTabStack = ['1', '2']
    childPanels.handleBackButtonTap(child)
    expect(child.isVisible()).toBe(false)
    expect(state.active_panel).toBe(page)
    expect(state.prev_active_panel).toBe(child)
    childPanels.handleBackButtonTap(open('child'))
    expect(state.moreTabStack).toEqual(['1'])
    expect(sent.mock.calls).toEqual([[{ event: 'tabChange', tabId: '1' }], [{}]])
  })

  it('replace all that was open, with the menu in front until it has gone', () => {
    const old = [open('page'), open('child'), open('grandchild')]
    sideMenu.showSideMenu()
    const shown: boolean[] = []
    state.sideMenu?.on('beforehide', () => {
      const next = state.active_panel as Panel
      shown.push(Number(state.sideMenu?.el.style.zIndex) > Number(next.el.style.zIndex))
    })
    const next = open('next', true)
    expect(old.map((panel) => panel.destroyed)).toEqual([true, true, true])
    expect(next.isVisible()).toBe(true)
    expect(state.sideMenu?.isVisible()).toBe(false)
    expect(shown).toEqual([true])
  })

  it('are replaced also when the menu was never opened for the choice', () => {
    const page = open('page')
    open('next', true)
    expect(page.destroyed).toBe(true)
  })

  it('wait behind a lock screen', () => {
    const page = open('page')
    state.hasIntroLogin = true
    const next = open('next', true)
    expect(next.isVisible()).toBe(false)
    expect(state.active_panel).toBe(page)
    expect(state.prev_active_panel).toBeUndefined()
  })

  it('that had to wait for a login take the place of the old one, and can be come back to', () => {
    const old = new Panel({ fullscreen: true }).show()
    const afterLogin: (() => void)[] = []
    const introLogin = { addCallback: (callback: () => void) => afterLogin.push(callback) }
    Object.assign(state, { hasIntroLogin: true, introLogin, json_Tab_buf: undefined })
    const page = new Panel({ fullscreen: true, items: [{ xtype: 'button', cls: 'button-burger' }] })
    lock.guard({ tab_id: '', name: 'index', tab_locked: '1' } as Tab, page)
    page.show()
    expect(page.isVisible()).toBe(false)

    userSession.setSession({ userId: 7, userAccessToken: 'token' })
    Object.assign(state, { hasIntroLogin: false, introLogin: false })
    for (const callback of afterLogin) callback()
    expect([page.isVisible(), old.destroyed]).toEqual([true, true])
    expect(isPage(open('child'))).toBe(false)
    userSession.clearSession()
  })
})

describe('the side menu', () => {
  it('is toggled by the burger, and tells the page that it can be seen again', () => {
    const page = open('page')
    const reshown = vi.fn()
    page.on('reshow', reshown)
    childPanels.handleBackButtonTap(page)
    expect(state.sideMenu?.isVisible()).toBe(true)
    childPanels.handleBackButtonTap(page)
    sideMenu.hideSideMenu()
    expect(state.sideMenu?.isVisible()).toBe(false)
    expect(reshown).toHaveBeenCalledOnce()
    expect(page.isVisible()).toBe(true)
  })
})

describe('logging out', () => {
  const row = (link: string) => ({ link, name: 'x', label: 'x', tab_id: '', tab_parent_id: '' })

  let lockedAgain: MockInstance

  beforeEach(() => {
    lockedAgain = vi.spyOn(mainPanel, 'showAppIntroAuth').mockReturnValue()
    vi.spyOn(mainPanel, 'determineMainLocked').mockReturnValue()
    userSession.setSession({ userId: 7, userAccessToken: 'token' })
    local.setItem('login_user', 'ann')
    calls.logoutAccountPage = vi.fn(() => true)
    state.main_locked = false
    state.app.tabs = {}
    return () => delete calls.logoutAccountPage
  })

  it('only happens on a yes', () => {
    sideMenu.logout_clear_list('no')
    expect(userSession.isLoggedIn()).toBe(true)
  })

  it('returns to the first card, takes the logout entries away and locks the app again', () => {
    useNavigation('tabbar')
    const bar = new TabPanel({ items: [{}, {}, { itemId: 'logout_tab_id' }] })
    state.mainApp = bar
    bar.setActiveItem(1)
    const store = new Store<Tab>([row('#webview'), row('#logout')])
    state.more_tab_panel = Object.assign(new Panel({}), { store })
    state.main_locked = true

    sideMenu.logout_clear_list('yes')
    vi.runAllTimers()
    expect(userSession.isLoggedIn()).toBe(false)
    expect(local.getItem('login_user')).toBeNull()
    expect(bar.activeItem).toBe(bar.items[0])
    expect(bar.tabOf(bar.items[2])?.shown).toBe(false)
    expect(store.all().map(({ link }) => link)).toEqual(['#webview'])
    expect(state.cachedButtonSelected).toBe(0)
    expect(lockedAgain).toHaveBeenCalledOnce()

    // An app without the entry keeps its rows.
    sideMenu.logout_clear_list('yes')
    expect(store.getCount()).toBe(1)
  })

  it('opens the first entry of the side menu, and leaves a lock screen that is up alone', () => {
    const tapped = vi.fn()
    const component = new List<Tab>({ row: () => '', listeners: { itemtap: tapped } })
    state.app.nav = { component }
    state.hasIntroLogin = true
    sideMenu.logout_clear_list('yes')
    vi.runAllTimers()
    expect(tapped).toHaveBeenCalledWith(component, 0, undefined, expect.any(Event))
    expect(lockedAgain).not.toHaveBeenCalled()
  })

  it('leaves no page of a locked app on show, also when the list takes no tap so soon', () => {
    const opened = vi.spyOn(tiers, 'showBridgeChildPanelTab').mockReturnValue()
    const home = row('#index')
    state.app.nav = { component: new List<Tab>({ row: () => '', store: new Store<Tab>([home]) }) }
    state.main_locked_panel = home
    sideMenu.logout_clear_list('yes')
    state.main_locked_panel = false
    expect(opened).toHaveBeenCalledWith(home, { isSideMenu: true })
  })
})
