import { expect, test } from 'vitest'
import { noteChange } from './secondTaps.ts'

let now = 0
const tapped = { clientX: 100, clientY: 300 }
const elsewhere = { clientX: 10, clientY: 600 }

/** Whether the page's own reaction to it is kept off. */
function isKeptOff(event: Event, target: Element, details: object): boolean {
  for (const [name, value] of Object.entries(details)) Object.defineProperty(event, name, { value })
  target.dispatchEvent(event)
  return event.defaultPrevented
}

test.each([
  { fingers: 'a mouse', place: tapped, pause: 200, expected: true, type: 'mousedown' },
  { fingers: 'one finger', place: tapped, pause: 200, expected: true },
  { fingers: 'one finger, in its own time', place: tapped, pause: 2000, expected: false },
  {
    fingers: 'a finger beside one that rests',
    place: tapped,
    resting: elsewhere,
    pause: 200,
    expected: true,
  },
  { fingers: 'another finger', place: elsewhere, resting: tapped, pause: 200, expected: false },
])('a new field and $fingers after a tap', ({ place, resting, pause, expected, type = 'touchstart' }) => {
  document.body.innerHTML = '<button></button><input type="range">'
  const [button, field] = document.body.children as unknown as [Element, Element]
  now += 10_000
  const init = { bubbles: true, cancelable: true }
  isKeptOff(new Event('click', init), button, { ...tapped, detail: 1, timeStamp: now })
  noteChange()
  const press = {
    ...place,
    touches: resting ? [resting, place] : [place],
    changedTouches: [place],
    timeStamp: now + pause,
  }
  expect(isKeptOff(new Event(type, init), field, press)).toBe(expected)
})
