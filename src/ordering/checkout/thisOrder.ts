import { local } from '../../core/local.ts'
import { firstRecordOf } from '../../core/request.ts'
import { watchOrder } from '../../payment/index.ts'
import type { Once } from '../../ui/unanswered.ts'
import { cart } from '../cart/cart.ts'
import { dishOf, lineIdentity } from '../cart/lineIdentity.ts'
import { pricing } from '../cart/pricing.ts'

/** The dishes in the cart, as one order: whenever it is wanted, and however it is paid and served. */
export function thisOrder(): Once {
  return {
    key: 'takeaway_OrderUnanswered',
    // What earlier versions have noted is known by its name and price, too.
    content: cart.lines
      .flatMap((line) => [dishOf(line), lineIdentity.generateItem(line)])
      .map((one) => JSON.stringify(one)),
    name: 'your order',
    isAnswer: (reply) => firstRecordOf(reply) !== undefined,
  }
}

/** Tells later whether the customer would still pay the same price for the same dishes of the same location, and if not, the customer. */
export function watchCart(): () => boolean {
  const agreed = () =>
    JSON.stringify([
      thisOrder().content,
      pricing.getTotaltoPay(cart.orderType),
      local.getItem('takeaway_locationID'),
    ])
  const before = agreed()
  return watchOrder('cart', () => agreed() === before)
}
