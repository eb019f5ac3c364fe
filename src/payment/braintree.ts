import { phone } from '../bridge/phone.ts'
import { isRecord } from '../core/isRecord.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { jsonOf, request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import type { Once } from '../ui/unanswered.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import type { Purchase } from './purchase.ts'

/** A card as typed. It goes to the phone's payment sheet and nowhere else. */
export interface CardDetails {
  cardNumber: string
  expirationMonth: string
  expirationYear: string
  cvv: string
}

interface BraintreeOptions {
  method: 'paypal' | 'card'
  /** In the currency's own units, with two decimals. */
  amount: string
  /** The currency of the business when missing. */
  currency?: string | undefined
  cardDetails?: CardDetails | undefined
  threedSecurity?: unknown
  purchase: Purchase
  /** What it pays: a charge whose answer was lost is not made again unasked. */
  once?: Once | undefined
}

/** How a payment ended: with the server's reply, or with what went wrong, if that is known. */
export type PaymentOutcome =
  | { ended: 'paid'; reply: Record<string, unknown> }
  | { ended: 'cancelled' }
  /** The money may have been taken. */
  | { ended: 'unanswered' }
  | { ended: 'failed'; detail?: unknown }

/** The longest wait for the server to take the money, in ms. */
const patience = 60_000

/** One attempt to pay through the payment sheet that the phone's shell brings. */
export class Braintree {
  private readonly options: BraintreeOptions

  constructor(options: BraintreeOptions) {
    this.options = options
  }

  async pay(): Promise<PaymentOutcome> {
    const answer = await whileMasked(this.openSheet())
    if (!answer) return { ended: 'failed' }
    const { result, error } = answer
    if (error !== undefined) return { ended: 'failed', detail: error }
    if (!result || result.userCancelled === true) return { ended: 'cancelled' }
    return this.charge(result)
  }

  /** Undefined when there is no sheet to open. */
  private async openSheet(): Promise<SheetAnswer | undefined> {
    const token = await this.fetchToken()
    return token && (await initialise(token)) ? this.askUser() : undefined
  }

  private async fetchToken(): Promise<string | undefined> {
    const query = { purchase_id: this.options.purchase.getId() }
    const address = `${settings.serviceURL}payment/BraintreeToken.php`
    const reply = jsonOf(await request(address, { query, timeout: patience }))
    return isRecord(reply) && reply.success === true ? (reply.token as string) : undefined
  }

  /** The sheet takes the payment, or the user closes it. */
  private askUser(): Promise<SheetAnswer> {
    const { method, amount, cardDetails, threedSecurity = false } = this.options
    const plugin = phone()?.plugins.BraintreePlugin
    return new Promise((resolve) => {
      const done = (result?: PaymentResult) => resolve({ result })
      if (method === 'paypal') {
        plugin?.payWithPayPalCheckout(this.paypalOptions(), done, (error) =>
          resolve({ error: error ?? null }),
        )
      } else {
        const card = { ...cardDetails, amount, threedSecurity }
        plugin?.payWithCreditCard(card, done, () => resolve({ error: null }))
      }
    })
  }

  private paypalOptions(): Record<string, unknown> {
    const { amount, currency = '', purchase } = this.options
    const isDelivery = purchase.getPurchaseData().delivery?.type === 'delivery'
    const address = isDelivery && purchase.getDeliveryAddress()
    return {
      amount,
      currency,
      ...(address && {
        overrideShippingAddress: true,
        userRecipientName: address.name,
        userStreetAddress: address.address1,
        userExtendedAddress: address.address2,
        userRegion: address.state,
        userLocality: address.city,
        userCountryCodeAlpha2: address.country,
        userPostalCode: address.zip,
      }),
      ...(isDelivery && { requireShippingAddress: true }),
      ...(platformInfo.isNative(platformInfo.ANDROID) && { overrideShippingAddress: false }),
    }
  }

  private async charge(paymentData: PaymentResult): Promise<PaymentOutcome> {
    const { amount, purchase, once } = this.options
    const query = { amount, purchase_id: purchase.getId(), paymentData }
    const address = `${settings.serviceURL}payment/BraintreeCheckout.php`
    const isAnswer = (reply: Reply) => isRecord(jsonOf(reply))
    const reply = await waitingRequest(
      address,
      { query, timeout: patience },
      'Please wait...',
      once && { ...once, name: 'your payment', isAnswer },
    )
    if (reply.ended === 'aborted') return { ended: 'cancelled' }
    if (reply.ended === 'error' && reply.status < 500) return { ended: 'failed' }
    const answer = jsonOf(reply)
    if (!isRecord(answer)) return { ended: 'unanswered' }
    return answer.order_status === 'success'
      ? { ended: 'paid', reply: answer }
      : { ended: 'failed', detail: answer }
  }
}

interface SheetAnswer {
  result?: PaymentResult
  error?: unknown
}

/** What the sheet gives; the server reads the rest. */
type PaymentResult = Record<string, unknown> & { userCancelled?: boolean }

/** False where there is no sheet, too. */
function initialise(token: string): Promise<boolean> {
  return new Promise((resolve) => {
    const plugin = phone()?.plugins.BraintreePlugin
    if (!plugin) resolve(false)
    plugin?.initialize(
      token,
      () => resolve(true),
      () => resolve(false),
    )
  })
}
