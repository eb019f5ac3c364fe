import { beforeEach, describe, expect, it, vi } from 'vitest'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { TabPanel } from '../screen/index.ts'
import { dispatch } from './dispatch.ts'
import { mainPanel } from './mainPanel.ts'
import { navigate } from './navigate.ts'
import { useNavigation } from './testApp.fixture.ts'
import { tiers } from './tiers.ts'

const tab = (tab_id: string, name: string, pages?: Tab[]): Tab => ({
  tab_id,
  name,
  label: name,
  tab_parent_id: '0',
  ...(pages && { pages }),
})
const account = tab('31', 'account')
const history = tab('41', 'quizHistory')
const home = tab('1', 'index')
const quiz = tab('4', 'quiz', [history])
const tier = tab('3', 'tier', [tab('30', 'gallery'), account])
const more = { ...tab('more', 'more', [tab('50', 'menu'), tab('51', 'account')]), link: '#more' }
/** Its holder, the menu, stands in a list. */
const offers = tab('52', 'webview')

/** What was opened: cards on the bar by name, others by id. */
let opened: string[]

beforeEach(() => {
  localStorage.clear()
  opened = []
  useNavigation('tabbar')
  const bar = [home, quiz, tier, more]
  state.json_TabInfo = { tabs: bar }
  state.json_Tab_buf = { tabs: [home, quiz, history, tier, ...tier.pages!, ...more.pages!, offers] }
  state.mainApp = new TabPanel({
    items: bar.map(({ name }) => ({ itemId: name })),
    listeners: { cardswitch: (_panel: TabPanel, card: { itemId: string }) => void opened.push(card.itemId) },
  })
  vi.spyOn(mainPanel, 'cardOf').mockImplementation(({ name }) =>
    state.mainApp?.items.find((card) => card.itemId === name),
  )
  vi.spyOn(tiers, 'showWidgetById').mockImplementation((id) => void opened.push(String(id)))
  vi.spyOn(tiers, 'showBridgeChildPanelTab').mockImplementation((one, container) => {
    opened.push(`${one.tab_id} from ${container?.isSideMenu ? 'side menu' : 'list'}`)
  })
  vi.spyOn(dispatch, 'showWidget').mockImplementation((one) => void opened.push(one.label))
})

describe('changing to a tab', () => {
  it.each<[Parameters<typeof navigate.changeToTab>, boolean | undefined, string[]]>([
    [[4], true, ['quiz']],
    [['41'], true, ['41']],
    [['52'], true, ['52']],
    [['99'], false, []],
    [[false], undefined, []],
    [['gallery', 'ignored'], undefined, ['30']],
    // By type alone, only lists are searched; false counts as an id.
    [[null, 'quizHistory'], false, []],
    [[false, 'quizHistory'], true, ['41']],
    // The child of an earlier bar tab wins, unless the id says which.
    [[null, 'account'], true, ['31']],
    [[51, 'account'], true, ['51']],
    [[30, 'quiz'], true, ['quiz']],
  ])('%j gives %s and opens %j', (asked, answer, expected) => {
    expect(navigate.changeToTab(...asked)).toBe(answer)
    expect(opened).toEqual(expected)
  })

  it('opens one that the owner has put on the bar since the start as a page', () => {
    const added = tab('60', 'gallery')
    state.json_TabInfo?.tabs.push(added)
    state.json_Tab_buf?.tabs.push(added)
    expect(navigate.changeToTab(60)).toBe(true)
    expect(opened).toEqual(['60'])
  })

  it('opens an about screen also where no tab has one', () => {
    expect(navigate.changeToTabType('about')).toBe(false)
    expect(opened).toEqual(['About'])
  })
})

describe('selecting a tab', () => {
  it('opens the bar tab that holds it first, and the last one of a type', () => {
    navigate.selectTab('account')
    expect(opened).toEqual(['more', '51'])
  })

  it('leaves the children of a bar tab alone that asks for a login', () => {
    state.mainApp?.on('beforecardswitch', () => false)
    navigate.selectTab('30')
    expect(opened).toEqual([])
  })

  it('opens one that no list shows over the screen', () => {
    navigate.selectTab('52')
    expect(opened).toEqual(['52'])
  })

  it('takes -1 for the more tab, and no other id below 1', () => {
    navigate.selectTab(0)
    navigate.selectTab(-2)
    expect(opened).toEqual([])
    navigate.selectTab(-1)
    expect(opened).toEqual(['more'])
  })

  it('acts as a tap in the side menu', () => {
    useNavigation('side')
    navigate.selectTab(50)
    expect(opened).toEqual(['50 from side menu'])
  })
})

describe('a tab change kept for the next start', () => {
  const soon = new Date(Date.now() + 60_000)
  const isKept = () => local.getItem('refresh_tabChange') !== null

  it('is made once, with the way to it when that was asked', () => {
    navigate.cacheTabChange({ tab: '30', openTiers: true, expiry: soon })
    navigate.processTabChangeCache()
    navigate.processTabChangeCache()
    expect(opened).toEqual(['tier', '30'])
    expect(navigate.tabRefOpenedByRestore).toBe('30')
  })

  it('finds the settings that the player has added', () => {
    state.json_Tab_buf?.tabs.push(tab('preferences', 'preferences'))
    navigate.cacheTabChange({ tab: 'preferences', openTiers: true })
    navigate.processTabChangeCache()
    expect(opened).toEqual(['preferences'])
  })

  it('waits for its own app, and is void when it is late', () => {
    navigate.cacheTabChange({ tab: '30', appcode: 'other' })
    navigate.processTabChangeCache()
    expect(isKept()).toBe(true)
    navigate.cacheTabChange({ tab: '30', expiry: new Date(Date.now() - 1000) })
    navigate.processTabChangeCache()
    expect(isKept()).toBe(false)
    expect(opened).toEqual([])
  })

  it('is void for the page that side navigation opens by itself, and when it can not be read', () => {
    useNavigation('side')
    state.json_TabInfo = { tabs: [more] }
    navigate.cacheTabChange({ tab: 50, openTiers: true })
    navigate.processTabChangeCache()
    expect(isKept()).toBe(false)
    local.setItem('refresh_tabChange', '{broken')
    navigate.processTabChangeCache()
    expect(opened).toEqual([])
  })
})
