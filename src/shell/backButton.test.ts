import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { Panel, TabPanel } from '../screen/index.ts'
import { BackButton } from './backButton.ts'
import { childPanels } from './childPanels.ts'

let backButton: BackButton
let asked: MockInstance
let left: MockInstance

beforeEach(() => {
  platformInfo.debug_setDeviceOs('Android')
  backButton = new BackButton()
  // Nothing moves.
  Object.assign(Element.prototype, { animate: undefined })
  asked = vi.spyOn(backButton, 'exitDialog').mockReturnValue()
  left = vi.spyOn(history, 'back').mockReturnValue()
  state.app.appearance = undefined
  state.json_MenuCategory = undefined
})

afterEach(() => platformInfo.debug_setDeviceOs(''))

const shownPanel = () => new Panel({ fullscreen: true }).show()

it('closes what is open from the top, then asks, then leaves', () => {
  const cart = (state.cart_panel = shownPanel())
  const overlay = (state.overlay_View = shownPanel())
  const departments = (state.subMenuPanel_Departments = [shownPanel(), shownPanel()])
  const [first, second] = departments as [Panel, Panel]
  const open = () => [overlay, cart, first, second].map((panel) => panel.isVisible())
  backButton.handleBack()
  expect(open()).toEqual([false, true, true, true])
  backButton.handleBack()
  expect(open()).toEqual([false, false, true, true])
  backButton.handleBack()
  expect(open()).toEqual([false, false, false, false])
  const widget = new Panel({ fullscreen: true })
  childPanels.showMorePanel(widget)
  backButton.handleBack()
  expect(widget.isVisible()).toBe(false)
  expect(asked).not.toHaveBeenCalled()

  backButton.handleBack()
  expect(asked).toHaveBeenCalledOnce()
  expect(left).not.toHaveBeenCalled()
  backButton.handleBack()
  expect(left).toHaveBeenCalledOnce()
  backButton.preventExit()
  backButton.handleBack()
  expect(asked).toHaveBeenCalledTimes(2)
})

it('leaves a lock screen first, and not the page that waits behind it', () => {
  const waiting = (state.overlay_View = shownPanel())
  const back = vi.fn(() => true)
  Object.assign(state, { __introAuthVisible: true, __introAuthObject: { back } })
  backButton.handleBack()
  expect([back.mock.calls.length, waiting.destroyed]).toEqual([1, false])
  Object.assign(state, { __introAuthVisible: false, __introAuthObject: false, overlay_View: undefined })
})

it('looks no further than the categories of a menu', () => {
  const list = (state.global_directoryListSearch = shownPanel())
  state.json_MenuCategory = [{ category: 'Cakes' }, { category: 'constructor' }]
  const cakes = (state.sub_menu_panel.Cakes = shownPanel())
  expect(backButton.backToApp()).toBe(true)
  expect([cakes.isVisible(), cakes.destroyed]).toEqual([false, false])
  expect(backButton.backToApp()).toBe(false)
  expect(list.isVisible()).toBe(true)
  state.global_directoryListSearch = undefined
})

it('on the more tab closes the lists opened from it and asks at once', () => {
  state.mainApp = new TabPanel({ items: [{ iconCls: 'more' }] })
  const tier = (state.global_tier_panel = shownPanel())
  backButton.handleBack()
  expect(tier.isVisible()).toBe(false)
  expect(asked).toHaveBeenCalledOnce()
})

it('hears the way back in the browser, and no link into the page', () => {
  backButton.start()
  const pressed = vi.spyOn(backButton, 'handleBack').mockReturnValue()
  const entry = history.state as unknown
  window.dispatchEvent(new PopStateEvent('popstate', { state: null }))
  expect(pressed).not.toHaveBeenCalled()
  window.dispatchEvent(new PopStateEvent('popstate', { state: entry }))
  expect(pressed).toHaveBeenCalledOnce()
})
