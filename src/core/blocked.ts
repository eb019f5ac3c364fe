import { swallow } from '../screen/swallow.ts'

/** Work that the app waits for: until it ends, taps and keys do nothing and outside commands are held back. */

const swallowed = ['click', 'pointerdown', 'touchstart', 'mousedown', 'keydown', 'submit']
const held: (() => void)[] = []
let running = 0

/** Waits for work whose result the very next step needs. Any number may run at once. */
export async function whileBlocked<T>(work: Promise<T>): Promise<T> {
  if (running++ === 0) {
    for (const event of swallowed) window.addEventListener(event, swallow, { capture: true, passive: false })
  }
  try {
    return await work
  } finally {
    if (--running === 0) {
      for (const event of swallowed) window.removeEventListener(event, swallow, { capture: true })
      // After the code that awaited this work has gone on.
      setTimeout(release)
    }
  }
}

export function isBlocked(): boolean {
  return running > 0
}

/** Runs a command from outside (a notification, a message of the host page) once nothing waits. */
export function whenFree(command: () => void): void {
  if (running > 0 || held.length > 0) held.push(command)
  else command()
}

function release(): void {
  while (running === 0 && held.length > 0) held.shift()?.()
}
