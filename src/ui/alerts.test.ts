import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { settings } from '../core/settings.ts'
import { messageBox } from '../screen/messageBox.ts'
import { pageMask } from '../screen/pageMask.ts'
import { alerts, startAlerts } from './alerts.ts'
import { localiseText } from './localiseText.ts'
import { mask } from './mask.ts'
import { toast } from './toast.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // Movements end at once.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
})

afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
  document.querySelectorAll('.x-floating').forEach((box) => box.remove())
  pageMask.hide()
})

const boxes = () => [...document.querySelectorAll<HTMLElement>('.x-messagebox')]
const tap = (text: string) => {
  const all = [...document.querySelectorAll<HTMLElement>('.x-floating button')]
  all.find((one) => one.textContent?.trim() === text)?.click()
}
const texts = (box?: HTMLElement) =>
  ['title', 'message', 'buttons'].map((part) =>
    box?.querySelector(`.x-messagebox-${part}`)?.textContent?.replace(/\s+/g, ' ').trim(),
  )

describe('message boxes', () => {
  it.each([
    [
      () => alerts.alertConnectionError(109),
      'Connection Error',
      'Could not complete your request. Please check your connection and try again. [109]',
    ],
    [
      () => alerts.alertApiError(),
      'Request Error',
      'Sorry, there was a problem completing your request. Please try again.',
    ],
    [() => alerts.alertError('Error', 'No table', 104), 'Error', 'No table [104]'],
    [() => alerts.alertSorry('Nothing<br>here'), 'Sorry', 'Nothing here'],
  ])('say what failed, and where in the code', (open, title, message) => {
    open()
    vi.runAllTimers()
    expect(texts(boxes()[0])).toEqual([title, message, 'OK'])
  })

  it('come up with their mask after the mask of a request has gone, and call back once closed', () => {
    mask.show()
    const callback = vi.fn(() => pageMask.isVisible())
    new alerts.MessageBox({ message: 'Sure?', buttons: [{ text: 'Maybe' }], callback })
    mask.hide()
    vi.runAllTimers()
    expect(pageMask.isVisible()).toBe(true)
    expect(texts(boxes()[0])).toEqual([undefined, 'Sure?', 'Maybe'])
    tap('Maybe')
    expect(callback).toHaveBeenCalledWith('Maybe')
    expect(callback).toHaveReturnedWith(false)
  })

  it('show the words of markup until the sanitiser is there', () => {
    alerts.alertNotice('<b>New</b> &amp; <style>p</style><img src="x" onerror="boom()">near')
    vi.runAllTimers()
    const message = boxes()[0]?.querySelector('.x-messagebox-message')
    expect(message?.textContent).toContain('New & near')
    expect(message?.querySelector('img')).toBeNull()
  })

  it("take the app's words when they arrive, prompts included", () => {
    startAlerts()
    localiseText.setLanguageStrings({ 'alert|button|ok': { custom: 'fine' } })
    const answer = vi.fn()
    messageBox.prompt('Item Note', null, answer, { input: { value: 'No onions' } })
    vi.runAllTimers()
    expect(texts(boxes()[0])[2]).toBe('Cancel FINE')
    tap('FINE')
    expect(answer).toHaveBeenCalledWith('ok', 'No onions')
    localiseText.setLanguageStrings({})
    expect(alerts.MessageBox.B_OK.text).toBe('OK')
  })

  it('stay away from screenshots, but for the special ones', () => {
    vi.spyOn(console, 'log').mockImplementation(() => {})
    vi.spyOn(settings, 'IS_SCREENSHOTS_APP', 'get').mockReturnValue(true)
    expect(alerts.alert('Title', 'Message')).toBeNull()
    alerts.alertSuccess('Sent')
    vi.runAllTimers()
    expect(boxes()).toHaveLength(1)
  })
})

it('keeps the one-field form open until its callback hides it', () => {
  const read: unknown[] = []
  alerts.modalInput({
    label: 'Table',
    value: 4,
    callback: (form, field) => {
      read.push(form.getValues())
      if (field.getValue() === '5') form.hide()
      else field.setValue('5')
    },
  })
  const form = document.querySelector<HTMLElement>('.single_input_form')
  expect(document.activeElement?.getAttribute('name')).toBe('input1')
  tap('Done')
  expect(form?.classList.contains('x-hidden-display')).toBe(false)
  tap('Done')
  expect(form?.classList.contains('x-hidden-display')).toBe(true)
  expect(read).toEqual([{ input1: '4' }, { input1: '5' }])
})

it('shows a toast for its whole time, whatever became of the one before', () => {
  const isShown = () => document.querySelector('.notification-box-shown') !== null
  toast.af_notify({ text: 'First', time: 1 })
  vi.advanceTimersByTime(500)
  document.dispatchEvent(new MouseEvent('mousedown'))
  expect(isShown()).toBe(false)
  vi.advanceTimersByTime(100)
  toast.af_notify({ text: 'Second', time: 2 })
  // The tap that asked for it comes to its end.
  document.dispatchEvent(new MouseEvent('mousedown'))
  vi.advanceTimersByTime(1990)
  expect(isShown()).toBe(true)
  expect(document.querySelector('.notification-box')?.textContent).toBe('Second')
  vi.advanceTimersByTime(20)
  expect(isShown()).toBe(false)
})
