import type { Once } from '../core/areas/payment.ts'
import { calls } from '../core/calls.ts'
import { readJson } from '../core/json.ts'
import { local } from '../core/local.ts'
import { textOf, type Reply } from '../core/request.ts'
import { tabStore } from '../core/tabStore.ts'
import { messageBox } from '../screen/messageBox.ts'

export type { Once }

interface Note {
  content: readonly string[]
  name: string
  since: number
}

/** After that, the same again is meant as another. In ms. */
const keptFor = 24 * 60 * 60_000

/**
 * What was sent without getting an answer: it may have arrived all the same. It is kept in the store, so that a restart
 * doesn't make it another order. `waitingRequest` does all of this by itself:
 *
 *     const once = { key: 'takeaway_OrderUnanswered', content: dishes, name: 'your order' }
 *     const reply = await waitingRequest(address, { form }, 'Sending your order', once)
 *
 * What goes out by other ways, such as a payment on a page of others, is noted and forgotten by hand.
 */
export const unanswered = {
  note(once: Once): void {
    const note: Note = { content: partsOf(once), name: once.name, since: Date.now() }
    keep(once.key, [...notesAt(once.key).filter((one) => !isSame(one, once)), note])
  },

  forget(once: Once): void {
    const notes = notesAt(once.key)
    if (notes.length > 0)
      keep(
        once.key,
        notes.filter((one) => !isSame(one, once)),
      )
  },

  /** Asks before the same is sent a second time. False also when it turns out to be paid and done. */
  async isWantedAgain(once: Once): Promise<boolean> {
    const earlier = await calls.settlePayments?.(once)
    if (earlier === 'paid') return false
    const name = notesAt(once.key).find((one) => isSame(one, once))?.name
    if (earlier !== 'unknown' && !name) return true
    return new Promise((resolve) => {
      messageBox.confirm(
        'Send Again?',
        `We could not tell whether ${name ?? 'your payment'} has arrived. If you send it again, it may be made twice.`,
        (answer) => resolve(answer === 'yes'),
      )
    })
  },

  /** Sends it, unless it may have arrived and the user doesn't want it twice: then the reply counts as aborted. */
  async send(once: Once, send: () => Promise<Reply>): Promise<Reply> {
    if (!(await unanswered.isWantedAgain(once))) return { ended: 'aborted' }
    const isNew = !notesAt(once.key).some((one) => isSame(one, once))
    const isOffline = !navigator.onLine
    // Before the request: people close an app that makes them wait.
    if (!once.isHarmless) unanswered.note(once)
    const reply = await send()
    const { isAnswer = (one) => textOf(one) !== undefined } = once
    const isRefused = reply.ended === 'error' && reply.status < 500
    const hasStayed = isNew && isOffline && reply.ended === 'offline'
    if (isRefused || hasStayed || isAnswer(reply)) unanswered.forget(once)
    return reply
  },
}

function partsOf({ content }: Once): readonly string[] {
  return typeof content === 'string' ? [content] : content
}

function isSame({ content }: Note, once: Once): boolean {
  return partsOf(once).some((part) => content.includes(part))
}

function notesAt(key: string): Note[] {
  const texts = [local.getItem(key), tabStore.getItem(key)]
  const notes = [...new Set(texts)].flatMap((text) => (readJson(text) as Note[] | null) ?? [])
  return notes.filter(({ since }) => Date.now() - since < keptFor)
}

function keep(key: string, notes: readonly Note[]): void {
  if (notes.length > 0) {
    const text = JSON.stringify(notes)
    local.keep(key, text)
    tabStore.setItem(key, text)
  } else {
    local.removeItem(key)
    tabStore.removeItem(key)
  }
}
