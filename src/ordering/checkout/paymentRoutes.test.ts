import { expect, test, vi } from 'vitest'
import { isBlocked } from '../../core/blocked.ts'
import { payment } from '../../payment/index.ts'
import { userSession } from '../../services/session.ts'
import { customer } from './customer.ts'
import { paymentRoutes } from './paymentRoutes.ts'
import { sending } from './sending.ts'

test('no second order can be made while a card payment is prepared', async () => {
  const blocked: boolean[] = []
  vi.spyOn(sending, 'sendOrderInfo').mockResolvedValue(5)
  vi.spyOn(userSession, 'refreshAccessToken').mockImplementation(async () => {
    await Promise.resolve()
    blocked.push(isBlocked())
    return true
  })
  vi.spyOn(customer, 'cart_get_user_address').mockImplementation(async () => {
    await Promise.resolve()
    blocked.push(isBlocked())
    return { address1: '1 High St' }
  })
  const checkout = vi.spyOn(payment.Checkout, 'checkoutWithPurchaseData').mockReturnValue({} as never)
  await paymentRoutes.cart_pay_gateway({ ref: 'gateway', title: 'Card' })
  expect(blocked).toEqual([true, true])
  expect(checkout).toHaveBeenCalledOnce()
})
