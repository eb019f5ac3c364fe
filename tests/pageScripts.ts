// Scripts that run in the page, before its own ones: each must do without anything outside itself.

import type { Settings } from '../src/core/settings.ts'

/** Lays the test's settings over those that settings.js is about to set. */
export function changeSettings(changes: Partial<Settings>) {
  let served: Partial<Settings> | undefined
  Object.defineProperty(globalThis, 'playerSettings', {
    get: () => ({ ...served, ...changes }),
    set: (settings: Partial<Settings>) => (served = settings),
  })
}

/** Fills the local store at the first start only: a reload must find what the app itself has stored since. */
export function storeOnce(entries: Record<string, string>) {
  if (sessionStorage.getItem('stored-by-test')) return
  sessionStorage.setItem('stored-by-test', '1')
  for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value)
}

/** Storage as in the frame of another site, or in a browser without any room left. */
export function brokenStorage(state: 'refused' | 'full') {
  if (state === 'full') {
    Storage.prototype.setItem = () => {
      throw new DOMException('The quota has been exceeded.', 'QuotaExceededError')
    }
    return
  }
  for (const name of ['localStorage', 'sessionStorage', 'indexedDB']) {
    Object.defineProperty(globalThis, name, {
      get: () => {
        throw new DOMException('Access is denied for this document.', 'SecurityError')
      },
    })
  }
}

/**
 * Lets the page's time pass four times slower. A start that needs all of the code is then within its limits also on a
 * busy machine.
 */
export function slowTime() {
  const { now } = Date
  const begin = now()
  Date.now = () => begin + (now() - begin) / 4
  const later = globalThis.setTimeout
  const slower = (action: () => void, time = 0, ...values: []) => later(action, time * 4, ...values)
  globalThis.setTimeout = slower as typeof later
}

/** The clock of a test makes plain dates of all others: without this, those in the time zone of a business would lose it. */
export function keepTimeZones() {
  const clock = Date
  const RealDate = Date.prototype.constructor
  globalThis.Date = new Proxy(clock, {
    construct: (_, values, kind) =>
      Reflect.construct(RealDate, values.length ? values : [clock.now()], kind) as Date,
  })
}

/** Leaves no room in the local store. Most of it stays taken afterwards, so that this is quick the next time. */
export function fillStorage() {
  for (let size = 2 ** 22; size >= 1; size /= 2) {
    try {
      if (!localStorage.getItem(`filler-${size}`)) localStorage.setItem(`filler-${size}`, 'x'.repeat(size))
    } catch {
      // The next smaller one may fit.
    }
  }
}

export function freeStorage() {
  for (let size = 2 ** 18; size >= 1; size /= 2) localStorage.removeItem(`filler-${size}`)
}

declare global {
  /** The user's answer to questions: "No" unless it is set. */
  var boxAnswer: string | undefined
  /** What the boxes have said so far. */
  var boxTexts: string[] | undefined
  /** Hears each of them, for a test that must not miss one when the page goes. */
  var onBoxText: ((text: string) => void) | undefined
  var pageErrors: string[] | undefined
}

/** Closes every message, and answers every question, as soon as it comes. */
export function answerBoxes() {
  setInterval(() => {
    const wanted = ['OK', globalThis.boxAnswer ?? 'No']
    for (const box of document.querySelectorAll<HTMLElement>('[role="alertdialog"]')) {
      const buttons = [...box.querySelectorAll('button')]
      const answer = buttons.find(({ textContent }) => wanted.includes(textContent.trim()))
      if (answer) {
        ;(globalThis.boxTexts ??= []).push(box.innerText)
        globalThis.onBoxText?.(box.innerText)
      }
      answer?.click()
    }
  }, 20)
}

/** Presses the last visible button with this text, and waits until it takes taps again or is gone. */
export async function pressAndWait(text: string) {
  const button = [...document.querySelectorAll('button')]
    .filter((one) => one.textContent.trim() === text && one.checkVisibility())
    .at(-1)
  if (!button) throw new Error(`There is no button "${text}"`)
  button.click()
  const isResting = () => button.isConnected && (button.disabled || button.ariaDisabled === 'true')
  do await new Promise((resolve) => setTimeout(resolve, 50))
  while (isResting())
}

/** Notes what the page throws from now on in `pageErrors`. */
export function noteErrors() {
  const errors: string[] = (globalThis.pageErrors = [])
  addEventListener('error', ({ error, message }) => errors.push(String(error?.stack ?? message)))
  addEventListener('unhandledrejection', ({ reason }) => errors.push(String(reason?.stack ?? reason)))
}

/**
 * Taps what is called so as a finger does on an iPhone: the events of the mouse come behind the touch, and buttons get no focus.
 * Says "touched", or why it can't be.
 */
export async function touch(name: string): Promise<string> {
  const names = (one: Element) => [one.textContent, one.ariaLabel, one.getAttribute('placeholder')]
  const middle = (one: Element) => {
    const { x, y, width, height } = one.getBoundingClientRect()
    return { clientX: x + width / 2, clientY: y + height / 2 }
  }
  const elementAt = ({ clientX, clientY }: ReturnType<typeof middle>) =>
    document.elementFromPoint(clientX, clientY) ?? document.body
  /** Some names let the finger through to the button or row that has them. */
  const isInFront = (one: Element) => {
    const front = elementAt(middle(one))
    return one.contains(front) || front.closest('button, label, [role="tab"], .x-list-row')?.contains(one)
  }
  const all = [...document.body.querySelectorAll('*')].filter(
    (one) => names(one).some((text) => text?.trim() === name) && one.checkVisibility(),
  )
  const target = all.findLast(isInFront)
  if (!target) {
    all.at(-1)?.scrollIntoView({ block: 'nearest' })
    return 'out of reach'
  }
  const point = middle(target)
  await new Promise((resolve) => setTimeout(resolve, 50))
  if (middle(target).clientX !== point.clientX || middle(target).clientY !== point.clientY) return 'moving'

  const options = { bubbles: true, cancelable: true, composed: true, detail: 1, ...point }
  const finger = { ...options, pointerType: 'touch', isPrimary: true }
  const mouse = (type: string) => elementAt(point).dispatchEvent(new MouseEvent(type, options))
  const touchEvent = (type: string) =>
    touched.dispatchEvent(
      Object.assign(new Event(type, options), { touches: [point], changedTouches: [point] }),
    )
  const touched = elementAt(point)
  touched.dispatchEvent(new PointerEvent('pointerdown', finger))
  const isForMouse = touchEvent('touchstart')
  touched.dispatchEvent(new PointerEvent('pointerup', finger))
  if (!touchEvent('touchend') || !isForMouse) return 'touched'
  const pressed = elementAt(point)
  if (mouse('mousedown')) {
    const field = pressed.closest<HTMLElement>('input, textarea, select, [tabindex]')
    if (field) field.focus()
    else if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  }
  mouse('mouseup')
  // A button that has slipped away from under the finger hears nothing.
  if (pressed === elementAt(point)) mouse('click')
  return 'touched'
}

/** Scrolls up a list of records, and tells how much farther than the finger they have moved at each step. */
export async function scrollUp(): Promise<number[]> {
  const jumps = []
  const top = (row: Element) => row.getBoundingClientRect().top
  for (let step = 0; step < 80; step++) {
    const rows = [...document.querySelectorAll('.view_listitem')]
    const position = rows.findIndex((row) => top(row) > 150)
    const before = top(rows[position]!)
    rows[0]!.closest('.x-scroller')!.scrollTop -= 40
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 20)))
    // The list may have been drawn anew.
    const row = document.querySelectorAll('.view_listitem')[position]!
    jumps.push(Math.round(top(row) - before - 40))
  }
  return jumps.filter(Boolean)
}
