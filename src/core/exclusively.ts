import { wait } from './wait.ts'

/**
 * Does work while no other tab does work of the same name; the others wait until its promise settles. Where the
 * browser has no locks (an insecure page, packaged files), it goes ahead at once.
 */
export async function exclusively<T>(name: string, work: () => T | Promise<T>): Promise<T> {
  const asked = performance.now()
  let started = false
  const start = async () => {
    started = true
    // What another tab has stored before it let go may arrive a moment after the lock.
    if (performance.now() - asked > 10) await wait(100)
    return work()
  }
  try {
    return await navigator.locks.request(name, start)
  } catch (error) {
    if (started) throw error
    return start()
  }
}
