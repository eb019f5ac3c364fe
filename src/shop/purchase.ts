import { deviceId } from '../core/device.ts'
import { local } from '../core/local.ts'
import { hundredths, prices, readAmount } from '../core/prices.ts'
import { state } from '../core/state.ts'
import type { PaymentGateway, PurchaseData } from '../payment/index.ts'
import { userSession } from '../services/session.ts'
import { basketPrices } from './basketPrices.ts'

/** What a card gateway is to charge for the basket. */
export function purchaseOf(order: string | number, gateway: PaymentGateway | false): PurchaseData {
  const items = state.json_ProductAdded_forShopping.map(({ Title, Price }) => ({
    title: Title,
    price: hundredths(readAmount(Price) ?? 0),
    qty: 1,
  }))
  const fee = hundredths(basketPrices.shippingFee())
  const user = payer()
  const deviceToken = local.getItem('deviceToken')
  return {
    action_id: Number(order),
    items,
    currency: prices.getCurrencyCode(),
    price: items.reduce((sum, { price }) => sum + price, fee),
    payment: { gateway_id: gateway && gateway.id },
    delivery: { type: 'delivery', ...(fee && { price: fee }) },
    ...(Object.keys(user).length > 0 && { user }),
    device: { uuid: deviceId(), ...(deviceToken && { deviceToken }) },
  }
}

function payer(): NonNullable<PurchaseData['user']> {
  const id = userSession.getUserId()
  const names = local.getItem('user_fullname')?.trim().split(/\s+/) ?? []
  return { ...(id && { id }), ...(names[0] && { firstname: names[0], lastname: names.at(-1) }) }
}
