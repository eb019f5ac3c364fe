import type { Reply } from '../request.ts'

/** What must not be sent a second time unasked. */
export interface Once {
  /** Its one place in the store: each kind has its own, whatever the ways to send or to pay it. */
  key: string
  /** What makes it the same again: the text of a message, or each of the dishes of an order. One in common is enough. */
  content: string | readonly string[]
  /** What the user calls it: "your order". */
  name: string
  /** Whether a reply tells how it ended. Any text will do, unless somebody knows better. */
  isAnswer?: (reply: Reply) => boolean
  /** It comes to nothing by itself, as an order that waits for its payment: only an earlier one is asked about. */
  isHarmless?: boolean
}

/** What `payment/` does for code that can't import it. */
export interface PaymentCalls {
  /** Asks what became of payments for the same, and completes those that were made. */
  settlePayments(once: Once): Promise<'paid' | 'unpaid' | 'unknown'>
  /** Goes on with the payments that an earlier page has left open. */
  resumePayments(): void
}
