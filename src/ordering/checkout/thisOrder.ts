import { firstRecordOf } from '../../core/request.ts'
import type { Once } from '../../ui/unanswered.ts'
import { cart } from '../cart/cart.ts'
import { lineIdentity } from '../cart/lineIdentity.ts'

/** The dishes in the cart, as one order: whenever it is wanted, and however it is paid and served. */
export function thisOrder(): Once {
  return {
    key: 'takeaway_OrderUnanswered',
    content: cart.lines.map((line) => JSON.stringify(lineIdentity.generateItem(line))),
    name: 'your order',
    isAnswer: (reply) => firstRecordOf(reply) !== undefined,
  }
}
