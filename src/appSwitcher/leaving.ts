import { phone } from '../bridge/phone.ts'
import { withPhone } from '../core/device.ts'
import { photoDatabase } from '../core/inDatabase.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { browser } from '../services/browser.ts'
import { requestQueue } from '../services/queue.ts'

/** How long a finger has to stay on the screen, and how often that is looked at, in ms. */
const pressTime = 3000
const pressCheck = 50
const shakeCheck = 1000
/** A finger that moves farther, in pixels, scrolls. */
const longestWay = 20

let isWatching = false

/** The ways out of an app that is open in the preview player. */
export const leaving = {
  /** Forgets all that any app has stored, and starts the preview player itself. */
  exitAppPreview(): void {
    requestQueue.stopStoring()
    try {
      localStorage.clear()
      indexedDB.deleteDatabase(photoDatabase)
    } catch (error) {
      console.warn('The store could not be emptied', error)
    }
    local.clear()
    location.reload()
  },

  /** Leaves when the phone is shaken, or when a finger rests on the screen. Once is enough. */
  watchForShake(threshold: number): void {
    if (isWatching) return
    isWatching = true
    withPhone(() => watchShakes(threshold))
    watchPresses()
  },
}

function watchShakes(threshold: number): void {
  let before = 1
  phone()?.plugins.accelerometer?.watch(
    ({ x, isUpdating }) => {
      if (isUpdating) return
      const isShaken = Math.abs(x) - before >= threshold
      before = Math.abs(x)
      if (!isShaken || local.getItem('last_appcode') !== 'changer') return
      browser.close({ close_animation: 'none' })
      leaving.exitAppPreview()
    },
    (reason) => console.warn('The phone does not tell how it is moved', reason),
    { frequency: shakeCheck },
  )
}

function watchPresses(): void {
  let timer: ReturnType<typeof setInterval> | undefined
  let [x, y] = [0, 0]
  const stop = () => clearInterval(timer)
  document.addEventListener(
    'touchstart',
    ({ touches: [finger] }) => {
      if (finger && isOnHomeButton(finger)) return
      stop()
      // Safari may give the same touch again, moved.
      if (finger) [x, y] = [finger.clientX, finger.clientY]
      const start = Date.now()
      timer = setInterval(() => {
        if (Date.now() - start <= pressTime) return
        stop()
        leaving.exitAppPreview()
      }, pressCheck)
    },
    { passive: true },
  )
  document.addEventListener(
    'touchmove',
    ({ touches: [finger] }) => {
      if (finger && Math.hypot(finger.clientX - x, finger.clientY - y) > longestWay) stop()
    },
    { passive: true },
  )
  // The browser calls a touch off when it takes it for its own.
  for (const end of ['touchend', 'touchcancel']) document.addEventListener(end, stop)
}

/** iPhones draw one over the page. */
function isOnHomeButton({ clientY }: Touch): boolean {
  const space = platformInfo.requiresSpaceForSoftwareHomeButton()
  return space > 0 && clientY > window.innerHeight - space
}
