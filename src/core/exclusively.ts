import { wait } from './wait.ts'

/**
 * Does work while no other tab does work of the same name; the others wait until its promise settles. Where the
 * browser has no locks (an insecure page, packaged files), it goes ahead at once.
 */
export async function exclusively<T>(name: string, work: () => T | Promise<T>): Promise<T> {
  const asked = performance.now()
  let running: Promise<T> | undefined
  const start = async () => {
    // What another tab has stored before it let go may arrive a moment after the lock.
    if (performance.now() - asked > 10) await wait(100)
    return work()
  }
  const run = () => (running ??= start())
  try {
    // How the work ends is its caller's matter: here only the lock can fail.
    await navigator.locks.request(name, () => run().catch(() => {}))
  } catch (error) {
    // WebKit takes the locks of a page in its back/forward cache, and tells it when it comes out.
    if ((error as Error).name === 'AbortError') return exclusively(name, run)
  }
  return run()
}
