import type { Reply } from '../../core/request.ts'
import { jsonOf } from '../../core/request.ts'
import { isRecord } from '../../core/isRecord.ts'
import type { Once } from '../../ui/unanswered.ts'
import { cart } from '../cart/cart.ts'
import { lineIdentity } from '../cart/lineIdentity.ts'

/** The dishes in the cart, as one order: whenever it is wanted, and however it is paid and served. */
export function thisOrder(): Once {
  return {
    key: 'takeaway_OrderUnanswered',
    content: cart.lines.map((line) => JSON.stringify(lineIdentity.generateItem(line))),
    name: 'your order',
    isAnswer: (reply) => answerOf(reply) !== undefined,
  }
}

/** What the service says of an order that was sent. */
export function answerOf(reply: Reply): Record<string, unknown> | undefined {
  const answer = jsonOf(reply)
  const first: unknown = Array.isArray(answer) ? answer[0] : undefined
  return isRecord(first) ? first : undefined
}
