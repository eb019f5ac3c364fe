import { whileBlocked } from '../core/blocked.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { hasError, jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { stringTools } from '../core/tools/string.ts'
import { wait } from '../core/wait.ts'
import { browser } from '../services/browser.ts'
import { alerts } from '../ui/alerts.ts'
import { mask } from '../ui/mask.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { expressCheckout, paypalPage } from './expressCheckout.ts'
import { openPayments, returnKeys } from './openPayments.ts'
import type { PaypalOptions } from './types.ts'

/** How long PayPal's thank-you page stays open, in ms. */
const thankYouTime = 12_000
/** How long the services need to remember where a user of the web app comes back to, in ms. */
const sessionTime = 1000

/** Payments on PayPal's own page. */
export const paypal = {
  /** Pays an order or a booking that the server knows as awaiting payment. False: no payment has begun. */
  async pay(options: PaypalOptions): Promise<false | void> {
    const { currency, items, itemName, itemAmount } = options
    if (currency === false) {
      alerts.alertSorry('PayPal is not available in this currency.')
      return false
    }
    if (!(items || itemName || itemAmount)) return false
    const token = await requestToken(options)
    if (!token) return false
    const url = `${settings.paypalCheckoutURL}?cmd=_express-checkout-mobile&token=${token}`
    if (!platformInfo.isWebApp()) openOverApp(url, token, options)
    else if (keepForReturn(options)) await replacePage(url)
    else {
      alerts.alert('PayPal Error', 'There is no room left on this device to keep your order while you pay.')
      return false
    }
  },
}

async function requestToken(options: PaypalOptions): Promise<string | undefined> {
  const form = expressCheckout(options)
  const reply = await waitingRequest(paypalPage('request'), { form }, 'Please wait...')
  const answer = jsonOf(reply)
  if (isRecord(answer) && !hasError(answer) && answer.ACK === 'Success') return String(answer.TOKEN)
  if (answer === undefined) alerts.alertConnectionError(244)
  alerts.alert('PayPal Error', `Please try again later.${reasonOf(answer)}`)
  return undefined
}

/** What PayPal says of its refusal. */
function reasonOf(answer: unknown): string {
  if (!isRecord(answer) || typeof answer.L_LONGMESSAGE0 !== 'string') return ''
  const code = typeof answer.L_ERRORCODE0 === 'string' ? `${answer.L_ERRORCODE0} : ` : ''
  return `<br><br>"${stringTools.escapeHtml(code + answer.L_LONGMESSAGE0)}"`
}

function openOverApp(url: string, token: string, options: PaypalOptions): void {
  const { callback, custom } = options
  let closing: number | undefined
  openPayments.add(options)
  browser.open({
    url,
    mode: '_overlay',
    open_animation: 'none',
    showLocationBar: true,
    onLocationChange(location) {
      if (location.includes(paypalPage('cancel'))) browser.close()
      // The page may be reported more than once.
      if (closing !== undefined || !location.includes(paypalPage('complete'))) return
      closing = window.setTimeout(() => browser.close(), thankYouTime)
      const isOpen = !custom || openPayments.remove(String(custom))
      if (callback && isOpen) callback(token)
    },
    onClose() {
      // Closed by hand, it may be paid all the same.
      if (closing === undefined) void openPayments.check()
      clearTimeout(closing)
    },
  })
}

/** Stores what completes the payment after the return. False when there is no room. */
function keepForReturn(options: PaypalOptions): boolean {
  const { custom = false, callback_reference = false, payment_action_type = false } = options
  try {
    for (const [key, value] of Object.entries(options.keptForReturn ?? {})) local.setItem(key, value)
    openPayments.add(options)
    openPayments.leaveFor(options)
    local.setItem(returnKeys.type, payment_action_type)
    local.setItem(returnKeys.reference, callback_reference)
    // Last: the next start looks for it.
    local.setItem(returnKeys.action, custom)
    return true
  } catch {
    return false
  }
}

/** PayPal takes the place of the web app, which completes the payment when it starts again. */
async function replacePage(url: string): Promise<void> {
  const session = document.createElement('iframe')
  session.hidden = true
  session.src = `${paypalPage('webapp_session')}?redirect_url=${encodeURIComponent(location.href)}`
  document.body.append(session)
  mask.show()
  await whileBlocked(wait(sessionTime))
  // Somebody who comes back by the browser's own button finds the page as it was left: it starts anew.
  window.addEventListener('pageshow', ({ persisted }) => {
    if (persisted) location.reload()
  })
  browser.open({ url, mode: '_replace', open_animation: 'none', showLocationBar: true })
}
