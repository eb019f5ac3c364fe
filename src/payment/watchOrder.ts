import { person } from '../core/person.ts'
import { alerts } from '../ui/alerts.ts'

/**
 * Tells later whether an order is still to be paid: whether it is the same, and so is its customer. An earlier payment, a
 * late delivery fee or another window may have changed either. The user is told then.
 */
export function watchOrder(place: 'cart' | 'basket', isSame: () => boolean): () => boolean {
  const { changes } = person
  return () => {
    if (isSame() && changes === person.changes) return true
    alerts.alert('Your Order Has Changed', `Please check your ${place} before you pay.`)
    return false
  }
}
