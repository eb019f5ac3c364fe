import { local } from '../core/local.ts'
import { messageBox } from '../screen/messageBox.ts'

/**
 * What was sent without getting an answer: it may have arrived all the same. Each kind has one place in the store, so
 * that a restart doesn't make it another order.
 *
 *     if (!(await unanswered.isWantedAgain(key, dishes, 'your order'))) return
 *     unanswered.note(key, dishes)       // before the request: people close an app that makes them wait
 *     …
 *     unanswered.forget(key)             // once there is an answer
 */
export const unanswered = {
  note(key: string, content: string): void {
    local.keep(key, content)
    ofTab((store) => store.setItem(local._storageKey(key), content))
  },

  forget(key: string): void {
    local.removeItem(key)
    ofTab((store) => store.removeItem(local._storageKey(key)))
  },

  /** Asks before the same is sent a second time. `name` is what the user calls it. */
  async isWantedAgain(key: string, content: string, name: string): Promise<boolean> {
    const noted = [local.getItem(key), ofTab((store) => store.getItem(local._storageKey(key)))]
    if (!noted.includes(content)) return true
    return new Promise((resolve) => {
      messageBox.confirm(
        'Send Again?',
        `We could not tell whether ${name} has arrived. If you send it again, it may be made twice.`,
        (answer) => resolve(answer === 'yes'),
      )
    })
  },
}

/** The tab's own store has room where the device's is full, and outlives a reload. */
function ofTab<T>(use: (store: Storage) => T): T | undefined {
  try {
    return use(sessionStorage)
  } catch {
    return undefined
  }
}
