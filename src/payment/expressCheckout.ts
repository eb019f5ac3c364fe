import { hundredths, inCents, readAmount } from '../core/prices.ts'
import { settings } from '../core/settings.ts'
import type { PaypalItem, PaypalOptions } from './types.ts'

/** The pages of the builder's service around a PayPal payment. */
export function paypalPage(name: 'request' | 'checkout' | 'cancel' | 'complete' | 'webapp_session'): string {
  return `${settings.serviceURL2}api/payment/paypal_${name}.php`
}

/** What PayPal is told of a payment, in its own words. Undefined fields are not sent. */
export function expressCheckout(options: PaypalOptions): Record<string, unknown> {
  const { currency = 'GBP', location_id, paymentType, address, custom, desc } = options
  const lines = linesOf(options)
  const total = lines.reduce((sum, { amount, qty = 1 }) => sum + hundredths(inCents(read(amount))) * qty, 0)
  const request = (fields: Record<string, unknown>) =>
    Object.fromEntries(Object.entries(fields).map(([name, value]) => [`PAYMENTREQUEST_0_${name}`, value]))
  return {
    appcode: settings.appcode,
    METHOD: 'SetExpressCheckout',
    VERSION: '98.0',
    ...request({ PAYMENTACTION: 'Sale' }),
    RETURNURL: paypalPage('checkout'),
    CANCELURL: paypalPage('cancel'),
    ...request({ CURRENCYCODE: currency }),
    location_id: location_id || undefined,
    LANDINGPAGE: paymentType === 'card' ? 'Billing' : undefined,
    ...Object.assign({}, ...lines.map(lineFields)),
    ...request({ AMT: total / 100 }),
    ...(address && {
      ADDROVERRIDE: 1,
      ...request({
        SHIPTONAME: address.name || undefined,
        SHIPTOSTREET: address.address1 ?? '',
        SHIPTOSTREET2: address.address2 || undefined,
        SHIPTOCITY: address.city ?? '',
        SHIPTOSTATE: address.state || undefined,
        SHIPTOCOUNTRYCODE: address.country ?? '',
        SHIPTOZIP: address.zip ?? '',
        EMAIL: address.email || undefined,
      }),
    }),
    ...request({ CUSTOM: custom || undefined, DESC: desc || undefined }),
  }
}

function linesOf({ items, itemName, itemAmount }: PaypalOptions): readonly PaypalItem[] {
  if (items && items.length > 0) return items
  return itemName ? [{ name: itemName, amount: itemAmount || 0 }] : []
}

function lineFields(
  { name, amount, qty = 1, desc, num }: PaypalItem,
  position: number,
): Record<string, unknown> {
  const fields = {
    NAME: shorten(name),
    AMT: inCents(read(amount)),
    QTY: qty,
    DESC: shorten(desc),
    NUMBER: num || undefined,
  }
  return Object.fromEntries(
    Object.entries(fields).map(([field, value]) => [`L_PAYMENTREQUEST_0_${field}${position}`, value]),
  )
}

/** PayPal takes 127 bytes of each text. It warns of longer ones, and that would count as a refusal. */
function shorten(text: string | undefined): string | undefined {
  // A beer may be called 1664.
  const whole = String(text ?? '')
  return whole.slice(0, new TextEncoder().encodeInto(whole, new Uint8Array(127)).read) || undefined
}

/** NaN for what is no amount: that is refused, and not given away. */
function read(amount: string | number): number {
  return readAmount(amount) ?? NaN
}
