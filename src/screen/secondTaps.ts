import { classes } from './classes.ts'
import { swallow } from './swallow.ts'

/**
 * The second of two quick taps at one place was meant for what the first one hit. When something has opened, closed or
 * moved there meanwhile, it goes nowhere.
 */

/** The longest time between two such taps, in ms. */
const quick = 400
/** Who goes back several pages taps faster: the next "Back" counts once its page is in sight. */
const quickBack = 300
const back = '.back-button-arrow, .back-button-basic'
/** How far they may lie apart, in pixels. */
const near = 30

/** Times are those at which the finger came down: a busy phone hears of it later. */
let first = { time: -quick, x: 0, y: 0, control: null as EventTarget | null }
/** Something has changed since the first tap. Before there is one, nothing has to be watched. */
let hasChanged = true

window.addEventListener(
  'click',
  (event) => {
    // Keys and scripts click without a finger.
    if (event.detail === 0) return
    if (isStray(event, event)) swallow(event)
    else {
      first = { time: event.timeStamp, x: event.clientX, y: event.clientY, control: controlAt(event.target) }
      hasChanged = false
    }
  },
  { capture: true },
)

// The press that a browser makes of a touch can hit what has only just come, and sliders and lists act upon it.
window.addEventListener(
  'mousedown',
  (event) => {
    if (isStray(event, event)) swallow(event)
  },
  { capture: true },
)

/** What takes taps has changed: something has opened, closed or moved. */
export function noteChange(): void {
  if (hasChanged) return
  hasChanged = true
  window.addEventListener('touchstart', touched, { capture: true, passive: false })
}

/** Fields act as soon as a finger touches them. Scrolling has to wait for this, so it ends with the first good touch. */
function touched(event: TouchEvent): void {
  const { target } = event
  // Others may rest on the screen.
  const finger = event.changedTouches[0]
  if (!finger || !isStray(event, finger)) {
    window.removeEventListener('touchstart', touched, { capture: true })
  } else if (target instanceof Element && target.matches('input, select, textarea')) {
    swallow(event)
  }
}

function isStray({ timeStamp, target }: Event, { clientX, clientY }: { clientX: number; clientY: number }) {
  const control = controlAt(target)
  const isBack = [first.control, control].every((one) => one instanceof Element && one.matches(back))
  if (!hasChanged || timeStamp - first.time > (isBack ? quickBack : quick)) return false
  return Math.hypot(clientX - first.x, clientY - first.y) < near && control !== first.control
}

/** What the tap is for: a button may be hit at its icon and then at its text. */
function controlAt(target: EventTarget | null): EventTarget | null {
  const control =
    target instanceof Element ? target.closest(`button, [role='button'], a, label, .${classes.row}`) : null
  return control ?? target
}
