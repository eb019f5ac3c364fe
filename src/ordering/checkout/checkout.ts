import { local } from '../../core/local.ts'
import { person } from '../../core/person.ts'
import { prices, readAmount } from '../../core/prices.ts'
import { state } from '../../core/state.ts'
import { debounce } from '../../core/tools/debounce.ts'
import { payment, type PaymentMethod } from '../../payment/index.ts'
import { messageBox } from '../../screen/messageBox.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { localTime } from '../../ui/localTime.ts'
import { whileMasked } from '../../ui/whileMasked.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { fulfilment } from '../cart/fulfilment.ts'
import { pricing } from '../cart/pricing.ts'
import { internalMode } from '../staff/internalMode.ts'
import { orderingTimes, readTime, type TimeChoice } from '../times/orderingTimes.ts'
import { noteTimesShown } from '../times/orderTime.ts'
import { customer } from './customer.ts'
import { deliveryArea } from './deliveryArea.ts'
import { paymentMethods } from './paymentMethods.ts'
import { sending } from './sending.ts'
import { watchCart } from './thisOrder.ts'

/** How long a login may take and still lead back to the cart, in minutes. */
const returnTime = 35

const text = (key: string) => localiseText.getText(key, { case: 'sentence', escape: 'html' })
const title = (key: string) => localiseText.getText(key, { case: 'title' })

/** Stands in for the offered methods when there is nothing left to pay. */
let onlyMethods: PaymentMethod[] | false = false

/** The way from the cart to the payment: each step says what is wrong, or leads to the next. */
export const checkout = {
  async onCheckoutOrder(): Promise<void> {
    if (debounce.shouldPrevent('cart_checkout', { debounceMs: 1000 })) return
    if (internalMode.isInternalMode()) {
      internalMode.confirmOrder()
      return
    }
    if (!isWorthSending() || !isInStock() || !knowsCustomer()) return
    if (!Object.values(fulfilment.enabledTypes()).some(Boolean)) {
      alerts.alertSorry('We are not taking any orders at the moment.')
      return
    }
    const shown = pricing.getTotaltoPay('Home Delivery')
    const { changes } = person
    if ((await deliveryArea.check({ isCheckout: true })) !== true) return
    fulfilment.applyToOrder()
    if (!knowsTable()) return
    if ((await isPriceAccepted(shown)) && changes === person.changes) goOnToPayment()
  },

  doPayment(): void {
    onlyMethods = false
    if (pricing.getTotaltoPay(cart.orderType) === 0) {
      onlyMethods = [{ ref: 'cash', title: 'Cash' }]
      cart.paymentType = 'cash'
    }
    checkout.showDateTimePickerForm()
  },

  /** Asks for when the order is wanted. */
  showDateTimePickerForm(): void {
    if (debounce.shouldPrevent('cart_order_time', { debounceMs: 900 })) return
    if (cart.isForTable && fulfilment.isTableServiceAtOnce()) {
      checkout.timeChosen({ ref: 'asap' })
      return
    }
    const isStillWanted = watchCart()
    noteTimesShown()
    void orderingTimes.showTimeslotPicker({
      title: 'Choose Order Time',
      orderFulfilmentType: cart.orderType === 'Collection' ? 'collection' : 'delivery',
      callback: (choice) =>
        choice.ref === 'cancel' || isStillWanted() ? checkout.timeChosen(choice) : undefined,
    })
  },

  /** False keeps the picker open: the time has been taken by others. */
  timeChosen({ ref, timeslot }: TimeChoice): false | undefined {
    if (ref === 'cancel' || (ref !== 'asap' && !timeslot)) return undefined
    if (timeslot?.isUnavailable) return false
    cart.timeslot = timeslot ?? 'asap'
    cart.deliveryTime = timeslot
      ? localTime.formatDateWithAppTimezone(readTime(timeslot.startTime), 'YYYY-MM-DD HH:mm')
      : 'asap'
    checkout.prepareCartCheckout()
    return undefined
  },

  prepareCartCheckout(): void {
    const isStillWanted = watchCart()
    new payment.PrepareCheckout({
      callingModule: 'cart',
      orderType: cart.orderType,
      paymentMethods: onlyMethods || paymentMethods.getAccountPaymentMethods(),
      gateway: paymentMethods.getAccountPaymentGateway(),
      successFn: (method) => void send(method, isStillWanted),
    }).init()
  },
}

/** Another window may have ordered it all while this one had a question. Patches may call `doPayment` by itself. */
export function goOnToPayment(): void {
  if (cart.lines.length > 0) checkout.doPayment()
}

async function send(method: PaymentMethod, isStillWanted: () => boolean): Promise<void> {
  if (state.redeem_discount_value > 0 && !(await isCreditKnown())) return
  // The page with the ways to pay may have stayed open since another visit.
  if (isStillWanted() && knowsTable()) void sending.sendOrder(method)
}

function knowsTable(): boolean {
  if (!cart.isForTable || fulfilment.table()) return true
  fulfilment.requireTableNumber()
  fulfilment.show_delivery_mode()
  return false
}

/** Takes over what is left of the credit: it may have been spent on another phone. False after telling that nobody knows. */
async function isCreditKnown(): Promise<boolean> {
  let isKnown = true
  const onError = () => (isKnown = false)
  await whileMasked(userProfile.fetchDetails({ showMask: false, onError }))
  if (!isKnown)
    alerts.alertSorry('We could not check your loyalty credit. Please try again, or order without it.')
  return isKnown
}

/** Only now the fee for the address is certain: what is dearer than the cart has shown is not ordered unasked. */
function isPriceAccepted(shown: number): Promise<boolean> {
  const price = pricing.getTotaltoPay(cart.orderType)
  if (cart.fulfilment !== 'delivery' || price <= shown) return Promise.resolve(true)
  const [before, now] = [shown, price].map((amount) => prices.formatPriceWithSymbol(amount))
  return new Promise((resolve) => {
    messageBox.confirm(
      'Delivery price change',
      `With the delivery to your address, your order costs ${now} instead of ${before}. Do you want to go on?`,
      (answer) => resolve(answer === 'yes'),
    )
  })
}

function isWorthSending(): boolean {
  const minimum = readAmount(state.json_AboutInfo?.minimum_order) ?? 0
  if (pricing.itemsValue() >= minimum) return true
  const words = text('alert-cart-minimum-order|text|your order must be at least')
  alerts.alert(
    title('alert-cart-minimum-order|title|minimum order not met'),
    `${words} ${prices.formatPriceWithSymbol(minimum)}`,
  )
  return false
}

function isInStock(): boolean {
  const soldOut = cartLines.soldOut()
  if (soldOut.length === 0) return true
  const intro = text('alert-cart-out-of-stock|text|sorry, the following items are currently out of stock:')
  const advice = text('alert-cart-out-of-stock|text|please replace them to complete your order.')
  alerts.alert(
    title('alert-cart-out-of-stock|title|out of stock'),
    `${intro}<br><br>${cartLines.titlesOf(soldOut)}.<br><br>${advice}`,
  )
  return false
}

function knowsCustomer(): boolean {
  const isStored = ['account_name', 'account_phone', 'account_email'].every((key) => local.getItem(key))
  if (userSession.isLoggedIn() && isStored && customer.isComplete()) {
    // Who is back in the cart must not be led there again, away from the payment, when the details arrive.
    state.returnToCartUntil = false
    return true
  }
  alerts.alert(
    title('alert-cart-account-info|title|contact info'),
    text('alert-cart-account-info|text|please complete your contact information'),
    () => {
      state.returnToCartUntil = new Date(Date.now() + returnTime * 60_000)
      sending.goAccountPanel()
    },
  )
  return false
}
