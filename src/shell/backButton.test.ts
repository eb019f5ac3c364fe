import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { Panel } from '../screen/index.ts'
import { MessageBox, messageBox } from '../screen/messageBox.ts'
import { BackButton } from './backButton.ts'
import { useNavigation } from './testApp.fixture.ts'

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
})

afterEach(() => platformInfo.debug_setDeviceOs(''))

const shownPanel = () => new Panel({ fullscreen: true }).show()

it('closes what is open from the top, then asks, then leaves', () => {
  const back = vi.fn(() => true)
  const page = shownPanel()
  // Not the last that was opened, but the last that was shown.
  const raised = new Panel({ fullscreen: true })
  const hidden = shownPanel()
  raised.show()
  hidden.hide()
  const answer = vi.fn()
  const question = new MessageBox({ title: 'Delete?', buttons: messageBox.okCancel, callback: answer })
  question.show()
  const kept = new Panel({ floating: true, modal: true, hideOnMaskTap: false }).show()
  const open = () => [page, raised, question, kept].filter((panel) => panel.isVisible()).length

  backButton.handleBack()
  expect(open()).toBe(4)
  kept.destroy()
  backButton.handleBack()
  expect(answer).toHaveBeenCalledWith('cancel', '')
  expect(open()).toBe(2)
  Object.assign(state, { hasIntroLogin: true, introLogin: { back } })
  backButton.handleBack()
  expect([back.mock.calls.length, open()]).toEqual([1, 2])
  Object.assign(state, { hasIntroLogin: false, introLogin: false })
  backButton.handleBack()
  expect([page.shown, raised.shown]).toEqual([true, false])
  backButton.handleBack()
  expect(open()).toBe(0)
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

it('does nothing in side navigation, as often as it is pressed', () => {
  useNavigation('side')
  const page = shownPanel()
  const before = history.length
  backButton.handleBack()
  backButton.handleBack()
  expect([page.shown, asked.mock.calls.length, left.mock.calls.length]).toEqual([true, 0, 0])
  // The entry that each press has used up is there again.
  expect(history.length).toBeGreaterThanOrEqual(before + 2)
  page.destroy()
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

it('Escape closes a page, but not from within a field or for a dialog that has used it', () => {
  backButton.start()
  const field = document.createElement('input')
  const page = shownPanel()
  page.body.append(field)
  const sheet = new Panel({ floating: true, modal: true }).show()
  const press = (element: Element) =>
    element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
  press(sheet.el)
  expect([sheet.shown, page.shown]).toEqual([false, true])
  press(field)
  expect(page.shown).toBe(true)
  press(page.el)
  expect(page.shown).toBe(false)
})
