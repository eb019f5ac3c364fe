import type { Reply } from './request.ts'

/** What the page has asked for before the player's code was there, by address. See index.html. */
const page = globalThis as { earlyReplies?: Record<string, Promise<Reply>> }

/** The reply to a request that is already on its way. Each serves once: a repeat asks anew. */
export function earlyReply(address: string): Promise<Reply> | undefined {
  const reply = page.earlyReplies?.[address]
  delete page.earlyReplies?.[address]
  return reply
}
