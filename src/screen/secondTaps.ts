import { swallow } from './swallow.ts'

/**
 * The second of two quick taps at one place was meant for what the first one hit. When something has opened, closed or
 * moved there meanwhile, it goes nowhere.
 */

/** The longest time between two such taps, in ms. */
const quick = 500
/** How far they may lie apart, in pixels. */
const near = 30

let first = { time: -quick, x: 0, y: 0, target: null as EventTarget | null }
/** Something has changed since the first tap. */
let hasChanged = false

window.addEventListener(
  'click',
  (event) => {
    // Keys and scripts click without a finger.
    if (event.detail === 0) return
    if (isStray(event.target, event)) swallow(event)
    else {
      first = { time: performance.now(), x: event.clientX, y: event.clientY, target: event.target }
      hasChanged = false
    }
  },
  { capture: true },
)

/** What takes taps has changed: something has opened, closed or moved. */
export function noteChange(): void {
  const left = first.time + quick - performance.now()
  if (hasChanged || left <= 0) return
  hasChanged = true
  // Fields act as soon as a finger touches them.
  const touched = (event: TouchEvent) => {
    const { target, touches } = event
    const isField = target instanceof Element && target.matches('input, select, textarea')
    if (isField && touches[0] && isStray(target, touches[0])) swallow(event)
  }
  const options = { capture: true, passive: false }
  window.addEventListener('touchstart', touched, options)
  setTimeout(() => window.removeEventListener('touchstart', touched, options), left)
}

function isStray(target: EventTarget | null, { clientX, clientY }: { clientX: number; clientY: number }) {
  if (!hasChanged || performance.now() - first.time > quick) return false
  return Math.hypot(clientX - first.x, clientY - first.y) < near && target !== first.target
}
