import { beforeEach, describe, expect, it, vi } from 'vitest'
import { appState } from '../core/appState.ts'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import type { Panel, TabPanel } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { dispatch } from './dispatch.ts'
import { closePage, openPage, openPages } from './page.ts'
import { showMore } from './showMore.ts'
import { sideMenu } from './sideMenu.ts'
import { openTabScreen, TabScreen } from './tabScreen.ts'
import { feature, openTestApp, page } from './testApp.fixture.ts'

const titles = () => openPages().map((panel) => panel.title)
const chain = () => appState.tabs.map((tab) => tab.tab_id)
const tapBack = (panel: Panel) => panel.el.querySelector<HTMLElement>('.back-button-basic')?.click()

let app: TabPanel

beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(userSession, 'isLoggedIn').mockReturnValue(false)
  app = await openTestApp([page('1'), page('2')])
  app.setActiveItem(1)
  app.setActiveItem(0)
  return () => {
    vi.runOnlyPendingTimers()
    vi.useRealTimers()
  }
})

describe('a page over a tab', () => {
  it('is gone once closed, and takes those above it along, but no step of the tabs', () => {
    dispatch.showWidget(page('5'))
    const closed: string[] = []
    const open = (title: string) => openPage({ title, onClose: () => closed.push(title) })
    const detail = open('Detail')
    const form = open('Form')
    open('Calendar')
    closePage(form)
    expect(titles()).toEqual(['Page 5', 'Detail'])
    expect([closed, form.destroyed, state.childPanels]).toEqual([['Calendar', 'Form'], true, [detail]])
    vi.runOnlyPendingTimers()
    tapBack(detail)
    expect([titles(), chain()]).toEqual([['Page 5'], ['1', '5']])
    closePage(openPages()[0]!)
    expect([titles(), chain()]).toEqual([[], ['1']])
  })

  it.each<[string, () => void]>([
    ['another tab', () => app.setActiveItem(1)],
    ['the same tab', () => app.tabOf(app.activeItem)?.el.click()],
    ['a logout', () => sideMenu.logout_clear_list('yes')],
  ])('closes once for %s, also when a screen fails at that', (_what, leave) => {
    const onClose = vi.fn()
    openPage({ title: 'Detail', onClose })
    const broken = openPage({
      title: 'Form',
      onClose: () => {
        throw new Error('clean-up')
      },
    })
    leave()
    expect([titles(), onClose.mock.calls.length, broken.destroyed]).toEqual([[], 1, true])
    expect(() => vi.runAllTimers()).toThrow('clean-up')
  })

  it("lays home's see-through bars back only when nothing covers it any more", () => {
    state.app.appearance!.allowed_styled_docked_items = ['page']
    const setup = (calls.setupTabbarAndHeaderBars = vi.fn())
    const detail = openPage({})
    closePage(openPage({}))
    expect(setup).not.toHaveBeenCalled()
    closePage(detail)
    expect(setup).toHaveBeenCalledOnce()
    delete calls.setupTabbarAndHeaderBars
  })
})

describe('the screen of a tab', () => {
  const shown = vi.fn()
  class Course extends TabScreen {
    override body() {
      return {}
    }
    override onShow() {
      shown()
    }
  }
  const course = page('7', { name: 'course' })
  const build = (isMainTab: boolean) =>
    openTabScreen(new Course('course', 'Course', 'Course', { tab: course }), { isMainTab })

  it('hears once each time that it comes on show, as the first card, too', async () => {
    feature.tabTypes!.course = { bar: () => build(true), list: () => build(false) }
    app = await openTestApp([course, page('2')])
    const counts = [() => {}, () => app.setActiveItem(1), () => app.setActiveItem(0)].map((step) => {
      step()
      return shown.mock.calls.length
    })
    expect(counts).toEqual([1, 1, 2])
    dispatch.showWidget(page('8', { name: 'course' }))
    expect(shown).toHaveBeenCalledTimes(3)
  })

  it('does what a patch has put in place of an older name, and the patch can call what was there', () => {
    const patched = vi.spyOn(Course.prototype, '_event_show')
    shown.mockClear()
    build(false)
    expect([patched.mock.calls.length, shown.mock.calls.length]).toEqual([1, 1])
    patched.mockRestore()
  })

  it('has the same buttons as a page as on the bar', () => {
    feature.tabTypes!.course = { buttons: () => [{ xtype: 'button', text: 'Book' }] }
    const pages = [build(false), showMore({ title: 'Course' }, { tab: course })]
    expect(pages.map((panel) => panel.docked[0]?.el.textContent)).toEqual([
      expect.stringContaining('Book'),
      expect.stringContaining('Book'),
    ])
  })
})
