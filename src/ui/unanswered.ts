import { local } from '../core/local.ts'
import { textOf, type Reply } from '../core/request.ts'
import { messageBox } from '../screen/messageBox.ts'

/** What must not be sent a second time unasked. */
export interface Once {
  /** Its one place in the store: each kind has its own. */
  key: string
  /** What makes it the same again: the dishes of an order, the text of a message. */
  content: string
  /** What the user calls it: "your order". */
  name: string
  /** Whether a reply tells how it ended. Any text will do, unless somebody knows better. */
  isAnswer?: (reply: Reply) => boolean
  /** It comes to nothing by itself, as an order that waits for its payment: only an earlier one is asked about. */
  isHarmless?: boolean
}

/**
 * What was sent without getting an answer: it may have arrived all the same. It is kept in the store, so that a restart
 * doesn't make it another order. `waitingRequest` does all of this by itself:
 *
 *     const once = { key: 'takeaway_OrderUnanswered', content: dishes, name: 'your order' }
 *     const reply = await waitingRequest(address, { form }, 'Sending your order', once)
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

  /** Asks before the same is sent a second time. */
  async isWantedAgain({ key, content, name }: Once): Promise<boolean> {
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

  /** Sends it, unless it may have arrived and the user doesn't want it twice: then the reply counts as aborted. */
  async send(once: Once, send: () => Promise<Reply>): Promise<Reply> {
    if (!(await unanswered.isWantedAgain(once))) return { ended: 'aborted' }
    // Before the request: people close an app that makes them wait.
    if (!once.isHarmless) unanswered.note(once.key, once.content)
    const reply = await send()
    const { isAnswer = (one) => textOf(one) !== undefined } = once
    const isRefused = reply.ended === 'error' && reply.status < 500
    if (isRefused || isAnswer(reply)) unanswered.forget(once.key)
    return reply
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
