/** How often it looks at the clock. A look that is late by more than this has slept. Then the answers are read. In ms. */
const [interval, longestDelay, readingTime] = [500, 1000, 3000]

export interface Countdown {
  /** In ms. */
  left(): number
  /** Begins anew. */
  renew(): void
  stop(): void
}

/**
 * The patience for what may stay silent, in ms. It stands still while the phone sleeps: when that wakes, the timers that are
 * over run first, and what came meanwhile is read after them.
 */
export function countdown(time: number, over = (): void => {}): Countdown {
  let [left, lookedAt] = [time, Date.now()]
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    const passed = Date.now() - lookedAt
    lookedAt += passed
    // Some also set their clock.
    const hasSlept = Math.abs(passed) > interval + longestDelay
    if (left > 0) left = hasSlept ? Math.max(left, readingTime) : Math.max(left - passed, 0)
    return left
  }
  const goOn = () => {
    timer = setTimeout(() => (look() > 0 ? goOn() : over()), Math.min(left, interval))
  }
  const stop = () => clearTimeout(timer)
  const renew = () => {
    stop()
    ;[left, lookedAt] = [time, Date.now()]
    goOn()
  }
  renew()
  return { left: look, renew, stop }
}

/** What the work gives, or else what there is after a time in ms. */
export async function within<T>(time: number, work: Promise<T>, otherwise: () => T | Promise<T>): Promise<T> {
  let limit: Countdown | undefined
  const late = new Promise<void>((resolve) => (limit = countdown(time, resolve))).then(otherwise)
  try {
    return await Promise.race([work, late])
  } finally {
    limit?.stop()
  }
}
