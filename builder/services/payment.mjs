import { escapeHtml } from '../http.mjs'

/**
 * `purchases`: what the card gateway was asked to take, each with its id and, once that has happened, `paid`.
 * `paypal`: token → { action, total, paid }.
 */
export const remember = () => ({ purchases: [], paypal: new Map(), paypalReturn: { address: undefined } })

export const settings = (address) => ({ paypalCheckoutURL: `${address}/paypal/cgi-bin/webscr` })

/** A page of a gateway. Inside the player it says where it is. */
function page(title, text, links = {}) {
  const buttons = Object.entries(links).map(
    ([name, href]) => `<a href="${escapeHtml(href)}">${escapeHtml(name)}</a>`,
  )
  return {
    type: 'text/html; charset=utf-8',
    body: `<!doctype html><html lang="en-GB"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
  body { margin: 0 auto; max-width: 360px; padding: 48px 24px; font: 17px/1.5 system-ui, sans-serif; color: #1d2b3a }
  h1 { font-size: 24px }
  a { display: block; margin: 12px 0; padding: 14px; border-radius: 8px; border: 1px solid #2462c2; color: #2462c2;
    text-align: center; text-decoration: none }
  a:first-of-type { background: #2462c2; color: #fff }
</style>
<h1>${escapeHtml(title)}</h1><p>${escapeHtml(text)}</p>${buttons.join('')}
<script>parent.postMessage({ event: 'browserLocationChange', url: location.href }, '*')</script></html>`,
  }
}

const pounds = (cents) => `£${(Number(cents) / 100).toFixed(2)}`

function purchaseOf({ query, world }) {
  return world.purchases.find(({ id }) => String(id) === String(query.purchase_id))
}

/** Payments by card: the gateway's own page, and the server's part of the phone's payment sheet. */
const cardEndpoints = {
  'POST services/sendPurchase.php': ({ form, world }) => {
    const purchase = {
      ...JSON.parse(form.purchaseDataJson),
      id: world.purchases.length + 1,
      user: form.userId,
    }
    world.purchases.push(purchase)
    const gateway_type = purchase.payment?.gateway_id === 'sheet' ? 'sdk_braintree' : 'hosted'
    return { body: { success: true, purchase_id: purchase.id, gateway_type } }
  },
  'GET services/payment/checkout.php': (request) => {
    const purchase = purchaseOf(request)
    if (!purchase) return page('Unknown purchase', 'There is nothing to pay.', { Close: 'close.php?error=1' })
    return page('Pay by card', `Harrow Pay takes ${pounds(purchase.price)} for Wrenfold Café.`, {
      Pay: `complete.php?purchase_id=${purchase.id}`,
      Refuse: 'close.php?error=1',
      Cancel: 'close.php',
    })
  },
  'GET services/payment/complete.php': (request) => {
    const purchase = purchaseOf(request)
    if (purchase) purchase.paid = true
    return page('Thank you', 'Your payment is complete.', { 'Back to the app': 'close.php' })
  },
  'GET services/payment/close.php': () => page('Harrow Pay', 'You can close this page.'),

  'GET services/payment/BraintreeToken.php': (request) => ({
    body: purchaseOf(request) ? { success: true, token: 'sheet-token' } : { success: false },
  }),
  'GET services/payment/BraintreeCheckout.php': (request) => {
    const purchase = purchaseOf(request)
    const isRight = purchase && Number(request.query.amount) === purchase.price / 100
    if (isRight) purchase.paid = true
    const order_message = isRight
      ? '<b>Thank you!</b><br>Your order is paid.'
      : 'Your card was refused. Please try another one.'
    const order_icon = `/images/${isRight ? 'success' : 'error'}.png`
    return { body: { order_status: isRight ? 'success' : 'error', order_icon, order_message } }
  },
}

/** Brings a user of the web app back to where the payment began. Only to this machine: others have no stand-in. */
function backToApp(world, otherwise) {
  const { address } = world.paypalReturn
  world.paypalReturn.address = undefined
  if (!address || new URL(address).hostname !== '127.0.0.1') return otherwise
  return { status: 302, headers: { Location: address } }
}

const paypalEndpoints = {
  'POST api/payment/paypal_request.php': ({ form, world }) => {
    const amounts = Object.keys(form).filter((name) => /^L_PAYMENTREQUEST_0_AMT/.test(name))
    const sum = amounts.reduce((all, name) => all + Math.round(form[name] * 100), 0)
    const total = Math.round(form.PAYMENTREQUEST_0_AMT * 100)
    if (sum !== total || total <= 0) {
      const L_LONGMESSAGE0 = 'The totals of the cart item amounts do not match order amounts.'
      return { body: { ACK: 'Failure', L_ERRORCODE0: '10413', L_LONGMESSAGE0 } }
    }
    const TOKEN = `EC-${world.paypal.size + 1}`
    world.paypal.set(TOKEN, { action: form.PAYMENTREQUEST_0_CUSTOM, total, paid: false })
    return { body: { ACK: 'Success', TOKEN } }
  },
  'GET api/payment/paypal_webapp_session.php': ({ query, world }) => {
    world.paypalReturn.address = query.redirect_url
    return { body: 'OK' }
  },
  'GET paypal/cgi-bin/webscr': ({ query, world }) =>
    page('PayPal', `Wrenfold Café asks for ${pounds(world.paypal.get(query.token)?.total ?? 0)}.`, {
      Pay: `/api/payment/paypal_checkout.php?token=${encodeURIComponent(query.token)}`,
      Cancel: '/api/payment/paypal_cancel.php',
    }),
  'GET api/payment/paypal_checkout.php': ({ query, world }) => {
    const payment = world.paypal.get(query.token)
    if (payment) payment.paid = true
    return { status: 302, headers: { Location: '/api/payment/paypal_complete.php' } }
  },
  'GET api/payment/paypal_complete.php': ({ world }) =>
    backToApp(world, page('Thank you', 'Your payment is complete.')),
  'GET api/payment/paypal_cancel.php': ({ world }) =>
    backToApp(world, page('PayPal', 'You have cancelled the payment.')),
  'POST services/checkActionPaypalSuccess.php': ({ form, world }) => ({
    body: {
      success: true,
      paypal_payment_success: [...world.paypal.values()].some(
        ({ action, paid }) => paid && action === form.action_id,
      ),
    },
  }),
}

export const endpoints = { ...cardEndpoints, ...paypalEndpoints }
