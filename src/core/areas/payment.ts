import type { Once } from '../../ui/unanswered.ts'

/** What `payment/` does for code that can't import it. */
export interface PaymentCalls {
  /** Asks what became of payments for the same, and completes those that were made. */
  settlePayments(once: Once): Promise<'paid' | 'unpaid' | 'unknown'>
  /** Goes on with the payments that an earlier page has left open. */
  resumePayments(): void
}
