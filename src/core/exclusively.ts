/**
 * Does work while no other tab does work of the same name; the others wait until its promise settles. Where the
 * browser has no locks (an insecure page, packaged files), it goes ahead at once.
 */
export async function exclusively<T>(name: string, work: () => T | Promise<T>): Promise<T> {
  let started = false
  const start = async () => {
    started = true
    return work()
  }
  try {
    return await navigator.locks.request(name, start)
  } catch (error) {
    if (started) throw error
    return start()
  }
}
