import type { CartItem } from '../core/areas/ordering.ts'
import type { ShopBasketRow } from '../core/areas/shop.ts'
import { calls } from '../core/calls.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { readJson } from '../core/json.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
import { tabStore } from '../core/tabStore.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import type { Once } from '../ui/unanswered.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import type { PaypalOptions } from './types.ts'

/** A payment at PayPal that has been begun: it may be made any time, also in another tab. */
interface OpenPayment {
  /** The server's id of what is paid for. */
  action: string
  /** Who has begun it; a visitor's is taken along into the login. */
  user?: unknown
  /** What completes it. */
  reference: string
  once?: Pick<Once, 'key' | 'content'> | undefined
  /** The units that it pays; all there are when missing. */
  paid?: readonly unknown[] | undefined
  /** The credit that the order has redeemed and earned. */
  redeemed: number
  granted: number | false
  since: number
}

const storeKey = 'paypal_openPayments'
/** The shop leaves its basket here before each payment. It is read only when an older player has noted no more than that. */
const basketKey = 'json_ProductAdded_forShopping'
/** The payment that this tab was left for. Other windows may have completed it before the tab comes back. */
const tabKey = 'paypal_ownPayment'

/** What the payment that the page was left for last is, for the start. */
export const returnKeys = {
  type: 'webappPaypalCallback_paymentActionType',
  action: 'webappPaypalCallback_actionId',
  reference: 'webappPaypalCallback_callbackReference',
}

/** An unpaid one is asked about for so long, in ms. */
const keptFor = 6 * 60 * 60_000

/** Until the first question that found no answer is asked again, in ms. Each further pause is twice as long. */
const firstPause = 15_000

/** What became of a payment, as far as the service says. */
type PaymentEnd = 'paid' | 'unpaid' | 'unknown'

/**
 * The payments at PayPal whose end the app has not seen. Each is completed once, with what it has paid: when PayPal's page
 * says so, at a start of the app, or before the next order for the same goes out.
 */
export const openPayments = {
  /** Throws where PayPal takes the place of the page and there is no room: a paid order would stay in the cart. */
  add({ custom, callback_reference, once, paid, callback }: PaypalOptions): void {
    if (!custom) return
    if (callback) callbacks.set(String(custom), callback)
    const payment: OpenPayment = {
      action: String(custom),
      user: userSession.getUserId(),
      reference: String(callback_reference),
      once: once && { key: once.key, content: once.content },
      paid,
      redeemed: state.redeem_discount_value,
      granted: typeof state.addToLoyalty === 'number' && state.addToLoyalty,
      since: Date.now(),
    }
    const text = JSON.stringify([...all(), payment])
    if (platformInfo.isWebApp()) local.setItem(storeKey, text)
    else local.keep(storeKey, text)
  },

  /** The page is about to go: this tab, and no other, has its basket again when it comes back. */
  leaveFor({ custom }: PaypalOptions): void {
    const payment = all().find(({ action }) => action === String(custom))
    if (payment) tabStore.setItem(tabKey, JSON.stringify(payment))
    // The shop's basket goes with the page, whatever is paid.
    tabStore.setItem(basketKey, JSON.stringify(state.json_ProductAdded_forShopping))
  },

  /** False when it isn't open any more: it has been completed. */
  remove(action: string): boolean {
    const payments = all()
    const others = payments.filter((one) => one.action !== action)
    if (others.length > 0) local.keep(storeKey, JSON.stringify(others))
    else local.removeItem(storeKey)
    return others.length < payments.length
  },

  /** Asks about those for the same. One that was made is complete then. */
  async settle({ key, content }: Once): Promise<PaymentEnd> {
    const parts = [content].flat()
    // A cart stays for whoever comes next, who may be about to pay again what somebody else has paid.
    const meant = known()
      .filter((one) => isOwn(one) || !isOld(one))
      .filter(({ once }) => once?.key === key && [once.content].flat().some((part) => parts.includes(part)))
    if (meant.length === 0) return 'unpaid'
    const ends = await whileMasked(Promise.all(meant.map(ask)), { msg: 'Checking your payment' })
    return ends.find((end) => end === 'paid') ?? ends.find((end) => end === 'unknown') ?? 'unpaid'
  },

  /** What the start does with those that an earlier page has left. */
  resume(): void {
    returned = readJson(tabStore.getItem(tabKey)) as OpenPayment | null
    restoreBasket()
    checkNow()
  },

  /**
   * Asks about all, and goes on while there is no answer to one of the last hours. An older one has its next chance when the
   * connection is back, the app starts or the same is ordered again.
   */
  async check(pause = firstPause): Promise<void> {
    const question = ++questions
    clearTimeout(nextQuestion)
    // The same function again is no second listener.
    window.addEventListener('online', checkNow)
    // The others wait for their people.
    const asked = known().filter(isOwn)
    const ends = await Promise.all(asked.map(ask))
    // A later one, asked when the connection came back for instance, goes on in its place.
    if (question !== questions) return
    if (asked.some((payment, at) => ends[at] === 'unknown' && !isOld(payment)))
      nextQuestion = window.setTimeout(() => void openPayments.check(2 * pause), pause)
  },
}

const checkNow = () => void openPayments.check()

/** What completes those that this page has begun, on the screen that they were begun on. */
const callbacks = new Map<string, (token: string) => void>()

/** What this tab has come back from, until its end is known. */
let returned: OpenPayment | null = null

/** The rows that came back into the basket with it. */
let restored: readonly ShopBasketRow[] = []

/** How often all were asked about. */
let questions = 0
let nextQuestion: number | undefined

function all(): OpenPayment[] {
  const stored = storedJson(storeKey)
  const payments = Array.isArray(stored) ? (stored as OpenPayment[]) : []
  const last = local.getItem(returnKeys.action)
  // Older players have left no more than this.
  if (!last || payments.some(({ action }) => action === last)) return payments
  const reference = local.getItem(returnKeys.reference) ?? ''
  return [...payments, { action: last, reference, redeemed: 0, granted: false, since: 0 }]
}

/** The open ones, and that of this tab, which another window may have completed. */
function known(): OpenPayment[] {
  const payments = all()
  const isOpen = payments.some(({ action }) => action === returned?.action)
  return returned && !isOpen ? [...payments, returned] : payments
}

function isOwn({ user }: OpenPayment): boolean {
  return !user || String(user) === String(userSession.getUserId())
}

function isOld({ since }: OpenPayment): boolean {
  return Date.now() - since > keptFor
}

async function ask(payment: OpenPayment): Promise<PaymentEnd> {
  const { action } = payment
  // Its own person completes it.
  if (!isOwn(payment)) return 'unknown'
  const address = `${settings.serviceURL}checkActionPaypalSuccess.php`
  const result = jsonOf(await request(address, { form: { action_id: action }, timeout: patience }))
  if (!isRecord(result) || !isOwn(payment)) return 'unknown'
  const isFromHere = returned?.action === action
  if (isFromHere) tabStore.removeItem(tabKey)
  const isPaid = result.success === true && result.paypal_payment_success === true
  const isOver = isPaid || isOld(payment)
  // Somebody else may have been faster.
  const isMine = isOver && openPayments.remove(action)
  if (isOver && isFromHere) returned = null
  if (local.getItem(returnKeys.action) === action) {
    for (const key of Object.values(returnKeys)) local.keep(key, '')
    local.removeItem(basketKey)
  }
  if (isPaid && isMine) complete(payment)
  else if (isPaid && isFromHere) followOther(payment)
  return isPaid ? 'paid' : 'unpaid'
}

function complete({ action, reference, paid, redeemed, granted }: OpenPayment): void {
  switch (reference) {
    case 'cart_pay_complete':
      state.redeem_discount_value = redeemed
      state.addToLoyalty = granted
      calls.cart_pay_complete?.(paid as CartItem[] | undefined)
      break
    case 'basket_paypalSuccess':
      calls.basket_purchaseCompleted?.(paid as ShopBasketRow[] | undefined)
      tellPaid(reference)
      break
    case 'submitBooking':
      callbacks.get(action)?.('')
      tellPaid(reference)
      break
  }
}

/** Another window has completed what was paid in this one. */
function followOther({ reference }: OpenPayment): void {
  if (reference === 'basket_paypalSuccess') {
    const rows = state.json_ProductAdded_forShopping
    state.json_ProductAdded_forShopping = rows.filter((row) => !restored.includes(row))
    calls.updateTotalPrice_Number_Basket?.()
  }
  tellPaid(reference)
}

function tellPaid(reference: string): void {
  if (reference === 'submitBooking') alerts.alert('Booking Complete', 'Your booking was successful')
  else alerts.alert('Order Complete', 'Your order was successful')
}

/**
 * The shop's basket lives in memory only, but for the time of a payment. Once that is complete, perhaps in another window,
 * there is nothing left to pay.
 */
function restoreBasket(): void {
  const left = readJson(tabStore.getItem(basketKey))
  tabStore.removeItem(basketKey)
  const payment = all()
    .filter(isOwn)
    .find(({ action, since }) => action === returned?.action || since === 0)
  const isForShop = payment?.reference === 'basket_paypalSuccess'
  // Another window has completed what was paid here.
  if (!isForShop && returned?.reference === 'basket_paypalSuccess') return
  const basket = isForShop ? (payment.paid ?? storedJson(basketKey)) : left
  if (!Array.isArray(basket) || state.json_ProductAdded_forShopping.length > 0) return
  restored = basket as ShopBasketRow[]
  state.json_ProductAdded_forShopping = [...restored]
  calls.updateTotalPrice_Number_Basket?.()
}
