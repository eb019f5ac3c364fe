import { deviceId } from '../core/device.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { prices } from '../core/prices.ts'
import { hasError, jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { payment, paypal, watchOrder, type PaymentMethod, type PaypalItem } from '../payment/index.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import type { Once } from '../ui/unanswered.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { basket, unitOf } from './basket.ts'
import { basketPrices } from './basketPrices.ts'
import { paymentMethods } from './paymentMethods.ts'
import { purchaseOf } from './purchase.ts'
import type { ShopBasketRow } from './types.ts'

/** The way from the basket to a paid order. Whatever stops it leaves the basket as it is. */
export const checkout = {
  async onCheckout(): Promise<void> {
    const ordered = state.json_ProductAdded_forShopping
    if (ordered.length === 0) {
      alerts.alert('Basket is empty', 'Please add at least one item to the basket.')
      return
    }
    if (!(await isInStock())) return
    const fee = basketPrices.shippingFee()
    const isStillWanted = watchOrder(
      'basket',
      () => state.json_ProductAdded_forShopping === ordered && fee === basketPrices.shippingFee(),
    )
    const order = await sendOrder()
    if (!order || !isStillWanted()) return
    new payment.PrepareCheckout({
      callingModule: 'basket',
      orderType: 'Home Delivery',
      paymentMethods: paymentMethods.getBasketPaymentMethods(),
      gateway: paymentMethods.basket_payment_gateway,
      successFn(method) {
        if (!isStillWanted()) return
        if (method.ref === 'paypal') void checkout.pay_paypal_for_shopping(order)
        else checkout.pay_gateway_for_shopping(order, method)
      },
    }).init()
  },

  async pay_paypal_for_shopping(order: string | number): Promise<void> {
    const paid = state.json_ProductAdded_forShopping
    // A photo that the owner has pasted into a description may be larger than the store.
    const kept = JSON.stringify(paid).replace(/data:image[^"'\\\s]*/g, '')
    await paypal.pay({
      currency: prices.getCurrencyCode(),
      items: paypalItems(),
      custom: order,
      desc: 'Shop order from App',
      callback: () => checkout.basket_purchaseCompleted({ paid }),
      callback_reference: 'basket_paypalSuccess',
      keptForReturn: { json_ProductAdded_forShopping: kept },
      payment_action_type: 'shoporder',
      once: thisOrder(),
      paid: JSON.parse(kept) as ShopBasketRow[],
    })
  },

  pay_gateway_for_shopping(order: string | number, method: PaymentMethod): void {
    const gateway = paymentMethods.basket_payment_gateway
    const paid = state.json_ProductAdded_forShopping
    payment.Checkout.checkoutWithPurchaseData({
      purchaseData: purchaseOf(order, gateway),
      opt_checkout: {
        gateway,
        selectedPaymentMethod: method,
        successFn: () => checkout.basket_purchaseCompleted({ paid }),
        once: thisOrder(),
      },
    })
  },

  /** The order is paid: what it was for, or the whole basket. */
  basket_purchaseCompleted({ transactionID = '', paid = state.json_ProductAdded_forShopping } = {}): void {
    checkout.basket_updateStockApi(transactionID, paid)
    basket.takeOut(paid)
  },

  /** Tells the business's own stock service what has been sold. */
  basket_updateStockApi(transactionID: string, sold = state.json_ProductAdded_forShopping): void {
    const address = stockService()
    if (!address) return
    const items = sold.map(({ SKU }) => ({ sku: SKU, qty: 1 }))
    void request(address, { form: { a: 'set', transactionID, items }, keepalive: true })
  },
}

/** The products in the basket, as one order, however it is paid. */
function thisOrder(): Once {
  return {
    key: 'shop_OrderUnanswered',
    content: state.json_ProductAdded_forShopping.map(unitOf),
    name: 'your order',
  }
}

function stockService(): string {
  const address = state.json_AboutInfo?.stock_api
  return typeof address === 'string' ? address : ''
}

/** False when the business has run out of something, or can't say: the user has been told. */
async function isInStock(): Promise<boolean> {
  const address = stockService()
  if (!address) return true
  const rows = state.json_ProductAdded_forShopping
  const items = rows.map(({ SKU, Quantity }) => ({ sku: SKU, qty: Quantity ?? '' }))
  const answer = jsonOf(await waitingRequest(address, { form: { a: 'get', items } }, ''))
  // Services in PHP write a record without members as an empty list.
  const stock = Array.isArray(answer) && answer.length === 0 ? {} : answer
  if (!isRecord(stock) || hasError(stock)) {
    alerts.alertApiError(152)
    return false
  }
  // Each row is one unit. Its `Quantity` is what the shop had when the customer looked: others have bought since.
  const wanted = (sku: string) => rows.filter(({ SKU }) => String(SKU) === String(sku)).length
  const isSoldOut = rows.some(({ SKU }) => parseInt(String(stock[SKU])) < wanted(SKU))
  if (isSoldOut) {
    alerts.alert('Out Of Stock', 'One or more items in your basket are no longer in stock.')
  }
  return !isSoldOut
}

/** The id of the order, which now waits for its payment; undefined after telling the user why there is none. */
async function sendOrder(): Promise<string | number | undefined> {
  const user = userSession.getUserId()
  const token = local.getItem('deviceToken')
  const form = {
    appcode: settings.appcode,
    type: 'shoporder',
    content: JSON.stringify({ products: orderLines() }),
    status: 2,
    uuid: deviceId(),
    user_id: user || undefined,
    device_token: token || undefined,
  }
  const once = { ...thisOrder(), isHarmless: true }
  const reply = await waitingRequest(`${settings.serviceURL2}api/action/add_action.php`, { form }, '', once)
  if (reply.ended === 'aborted') return undefined
  const answer = jsonOf(reply)
  if (isRecord(answer) && answer.action_id) return answer.action_id as string | number
  if (reply.ended === 'answer') alerts.alertApiError(156)
  else alerts.alertConnectionError(260)
  return undefined
}

function orderLines(): object[] {
  const lines = state.json_ProductAdded_forShopping.map(({ Price, ProductCode, SKU, Title, note }) => ({
    Price,
    ProductCode,
    // Each row is one unit. Its own `Quantity` is what the shop has.
    Quantity: '1',
    SKU,
    Title,
    note,
  }))
  const shipping = { Title: 'Shipping', Price: state.json_AboutInfo?.shipping_cost }
  return basketPrices.shippingFee() ? [...lines, shipping] : lines
}

function paypalItems(): PaypalItem[] {
  const lines = state.json_ProductAdded_forShopping.map(({ Title, note, Price }) => ({
    name: Title,
    desc: note,
    qty: 1,
    amount: prices.remove_thousand_seperator(Price),
  }))
  const amount = basketPrices.shippingFee()
  return amount ? [...lines, { name: 'Shipping', desc: '', amount, qty: 1 }] : lines
}
