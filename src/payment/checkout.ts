import { calls } from '../core/calls.ts'
import { countdown } from '../core/countdown.ts'
import { isRecord } from '../core/isRecord.ts'
import { encodeForm } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { stringTools } from '../core/tools/string.ts'
import { urlTools } from '../core/tools/url.ts'
import { browser } from '../services/browser.ts'
import { childbrowser } from '../services/childBrowser.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { maskElement } from '../ui/mask.ts'
import { unanswered, type Once } from '../ui/unanswered.ts'
import type { CardDetails, PaymentOutcome } from './braintree.ts'
import type { CreditCard } from './creditCard.ts'
import { payment } from './payment.ts'
import type { Purchase } from './purchase.ts'
import type { PaymentGateway, PaymentMethod, PurchaseData } from './types.ts'

interface GatewayOptions {
  selectedPaymentMethod: PaymentMethod
  gateway?: PaymentGateway | false | undefined
  /** The gateway's page doesn't ask where the order goes. */
  bypassShippingAddress?: boolean | undefined
  /** What is paid for: a payment of which nobody says how it ended is not made again unasked. */
  once?: Once | undefined
  /** The payment is complete. */
  successFn?: (() => void) | undefined
  /** The gateway's page has closed, however that ended. */
  closeFn?: (() => void) | undefined
}

type GatewayPage = 'checkout' | 'complete' | 'close'

const STATUS_PENDING = 0
const STATUS_COMPLETE = 1
const STATUS_CANCELLED = 2
const STATUS_ERROR = -1

/** The longest wait for the gateway's page, in ms. */
const patience = 30_000

/** Phones end an app in the background without another word. */
const leavingEvents = ['pagehide', 'visibilitychange']

const OPT_BYPASS_SHIPPING_ADDR = 1

/** The payment of an order through a card gateway: on the gateway's own page, or in the phone's payment sheet. */
export class Checkout {
  status = STATUS_PENDING
  private readonly options: GatewayOptions
  private purchase: Purchase | undefined
  private cardDetails: CardDetails | undefined
  private cardForm: CreditCard | undefined
  private isSettled = false
  /** The connection was lost while the gateway's page was open. */
  private wasCutOff = false

  constructor(options: GatewayOptions) {
    this.options = options
  }

  /** Uploads what is to be paid and starts the payment. The order is on the server already, waiting for it. */
  static checkoutWithPurchaseData({
    purchaseData,
    opt_checkout,
    purchase_errorFn = () => alerts.alertApiError(140),
  }: {
    purchaseData: PurchaseData
    opt_checkout: GatewayOptions
    purchase_errorFn?: () => void
  }): Checkout {
    const checkout = new payment.Checkout(opt_checkout)
    const purchase = new payment.Purchase({ purchaseData })
    void purchase.save().then((isSaved) => {
      if (!isSaved) {
        purchase_errorFn()
        return
      }
      checkout.setPurchase(purchase)
      checkout.show()
    })
    return checkout
  }

  setPurchase(purchase: Purchase): void {
    this.purchase = purchase
  }

  show(): void {
    if (this.purchase?.getGateway_type() === 'sdk_braintree') void this.showSdkBraintree(this.purchase)
    else this.showInBrowserGateway()
  }

  setCardDetailsAndShow(cardDetails: CardDetails): void {
    this.cardDetails = cardDetails
    this.show()
  }

  /** What is to be paid, in the currency's own units: "12.50". */
  getPrice(): string {
    return ((this.purchase?.getPurchaseData().price ?? 0) / 100).toFixed(2)
  }

  /** What the gateway's pages say on their way decides, once the browser has closed. */
  private showInBrowserGateway(): void {
    this.status = STATUS_CANCELLED
    let isWaiting = true
    let stopWaiting = () => {}
    const arrived = () => {
      isWaiting = false
      stopWaiting()
    }
    // The app may be loaded anew or ended while the gateway still says thank you: what is paid must not be in the cart then.
    const settle = () => this.settle()
    for (const event of leavingEvents) window.addEventListener(event, settle)
    const cutOff = () => (this.wasCutOff = true)
    window.addEventListener('offline', cutOff)
    browser.open({
      url: this.gatewayAddress(),
      mode: '_overlay',
      tabbar_height: 0,
      headerbar_height: 0,
      onLocationChange: (location) => {
        // From here on it may be paid.
        if (isWaiting) this.remember()
        arrived()
        this.noteLocation(location)
      },
      onClose: () => {
        arrived()
        for (const event of leavingEvents) window.removeEventListener(event, settle)
        window.removeEventListener('offline', cutOff)
        this.settle()
        this.options.closeFn?.()
      },
    })
    // The gateway may have failed at once.
    if (isWaiting) stopWaiting = awaitGateway()
  }

  private gatewayAddress(): string {
    const query = {
      appcode: settings.appcode,
      purchase_id: this.purchase?.getId(),
      options: this.options.bypassShippingAddress ? OPT_BYPASS_SHIPPING_ADDR : 0,
      auth: userSession.getAuthString(),
    }
    return `${gatewayPage('checkout')}?${encodeForm(query)}`
  }

  private noteLocation(location: string): void {
    const isOn = (name: GatewayPage) => location.includes(gatewayPage(name))
    // The phone's way back from the thank-you page must not lead to a second payment.
    const isBackFromPaid = this.status === STATUS_COMPLETE && isOn('checkout')
    if (isOn('complete')) this.status = STATUS_COMPLETE
    if (isOn('close') && urlTools.getParams(location).error === '1') this.status = STATUS_ERROR
    // Safari leaves the page on show whose payment got no answer. Who cancels there, or tries again in vain, may have paid.
    if (isOn('close') && this.status !== STATUS_COMPLETE && !this.wasCutOff) this.forget()
    if (isOn('close') || isBackFromPaid) browser.close()
  }

  /** Tells of a completed payment, once. */
  private settle(): void {
    if (this.status !== STATUS_COMPLETE || this.isSettled) return
    this.isSettled = true
    this.forget()
    this.options.successFn?.()
  }

  private remember(): void {
    const { once } = this.options
    if (once) unanswered.note({ ...once, name: 'your payment' })
  }

  private forget(): void {
    if (this.options.once) unanswered.forget(this.options.once)
  }

  private async showSdkBraintree(purchase: Purchase): Promise<void> {
    const isCard = this.options.selectedPaymentMethod.subType === 'card'
    if (isCard && !this.cardDetails) {
      await this.showCardDetailsForm()
      return
    }
    const attempt = new payment.Braintree({
      method: isCard ? 'card' : 'paypal',
      amount: this.getPrice(),
      cardDetails: this.cardDetails,
      threedSecurity: isCard && this.threedSecurity(),
      purchase,
      once: this.options.once,
    })
    const outcome = await attempt.pay().catch((): PaymentOutcome => ({ ended: 'failed' }))
    if (outcome.ended === 'paid') this.paid(outcome.reply)
    else if (outcome.ended === 'failed') tellFailure(outcome)
    else if (outcome.ended === 'unanswered') {
      alerts.alert(
        'No Answer',
        'We could not tell whether your payment has arrived. Please ask us before you pay again.',
      )
    }
  }

  private async showCardDetailsForm(): Promise<void> {
    const screen = await fetchScreen(import('./creditCard.ts'))
    if (!screen) return
    this.cardForm = new screen.cardForms.CreditCard({
      cards: this.options.selectedPaymentMethod.cards,
      hideTabbar: state.mainApp?.tabBar.isVisible(),
      successFn: (details) => this.setCardDetailsAndShow(details),
    })
    this.cardForm.init()
  }

  private threedSecurity(): unknown {
    const { requires_threedsecurity: setting } = this.options.gateway || {}
    return setting == null || setting === 'null' ? false : setting
  }

  private paid(reply: Record<string, unknown>): void {
    this.cardForm?.destroy()
    this.options.successFn?.()
    if (!showResult(reply)) alerts.alert('Payment Success', 'Thank you for your purchase.')
  }
}

function gatewayPage(name: GatewayPage): string {
  return `${settings.serviceURL2}services/payment/${name}.php`
}

/** Covers the web app's frame, but no way out, until the gateway's page is there, and closes it when that never comes. */
function awaitGateway(): () => void {
  const frame = childbrowser.overlay_panel
  const uncover = frame && maskElement({ el: frame.body }, { msg: 'Please wait...' })
  const limit = countdown(patience, () => {
    browser.close()
    alerts.alertConnectionError()
  })
  return () => {
    limit.stop()
    uncover?.()
  }
}

function tellFailure({ detail }: Extract<PaymentOutcome, { ended: 'failed' }>): void {
  if (showResult(detail)) return
  const text =
    typeof detail === 'string' && detail
      ? stringTools.escapeHtml(detail)
      : 'Your request could not be completed at this time. Please check your payment details and try again later.'
  alerts.alert('Error', text)
}

/** Shows what the server says of the order; false when it says nothing. */
function showResult(reply: unknown): boolean {
  if (!isRecord(reply) || !reply.order_icon || !reply.order_message || !calls.showThankPanel) return false
  calls.showThankPanel(reply.order_icon, reply.order_message)
  return true
}
