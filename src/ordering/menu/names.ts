import { publish } from '../../core/publish.ts'
import { loyaltyCredit } from '../orders/credit.ts'
import { orderHistory } from '../orders/history.ts'

/** What patches find of the menu, past orders and the staff mode on the page. */
export function publishMenuNames(): void {
  publish(orderHistory)
  publish(loyaltyCredit)
}
