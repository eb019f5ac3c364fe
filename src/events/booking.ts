import { deviceId } from '../core/device.ts'
import { isRecord } from '../core/isRecord.ts'
import { prices } from '../core/prices.ts'
import { hasError, jsonOf, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { wait } from '../core/wait.ts'
import { openForm, type FormField, type FormValues, type FormWidget } from '../forms/index.ts'
import { paypal } from '../payment/index.ts'
import { alerts } from '../ui/alerts.ts'
import type { Once } from '../ui/unanswered.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import type { EventPage } from './eventPage.ts'
import { priceOf } from './places.ts'

interface BookingReply {
  /** HTML. */
  message?: string
  action_id?: string | number
}

/** The least time between two bookings, in ms: a second tap is one by mistake. */
const tapPause = 1000

/** Bookings of events, with the form that the owner has made for them. */
export const booking = {
  open(page: EventPage): void {
    const isFree = priceOf(page.event, 1) === 0
    const form = openForm(page.tab?.label ?? '', {
      tab: page.tab,
      hideFields: isFree ? { PaymentType: true } : {},
      // Until it settles, the form's button is dead.
      submitFn: (values, form) => Promise.all([booking.submit(page, values, form), wait(tapPause)]),
    })
    // Places stay taken when the payment for them was cancelled.
    form.page?.on('hide', () => page.update())
  },

  /** Books, and lets PayPal take what is due. */
  async submit(page: EventPage, values: FormValues, form: FormWidget): Promise<void> {
    if (form.fields.some(isMissing)) {
      alerts.alert('Booking Failed', 'Please fill in all required fields correctly')
      return
    }
    if (!page.isAhead()) return
    const price = priceOf(page.event, page.placeCount)
    const isPaypal = price > 0 && paymentTypeOf(values) === 'paypal'
    const reply = await send(page, { ...values, places: page.placeCount, bookingPrice: price }, isPaypal)
    if (!reply) return
    page.take()
    const booked = page.timeslot ?? page.event
    const finish = () => {
      booked.booked = true
      if (!form.hasLeft) form.close()
      page.finish(reply.message || 'Successfully booked')
    }
    if (!isPaypal) {
      finish()
      return
    }
    await paypal.pay({
      currency: prices.getCurrencyCode(),
      itemName: `Booking for ${page.event.event_name}`,
      itemAmount: price,
      custom: reply.action_id ?? false,
      callback: finish,
      callback_reference: 'submitBooking',
      payment_action_type: 'booking',
      once: thisBooking(page),
    })
  },
}

async function send(page: EventPage, data: FormValues, isPaypal: boolean): Promise<BookingReply | undefined> {
  const form = {
    action: 'book',
    appcode: settings.appcode,
    tab_id: page.tab?.tab_id,
    event_id: idOf(page),
    uuid: deviceId(),
    data,
    action_processed: isPaypal ? 2 : 0,
  }
  // Without its payment, a booking that waits for it comes to nothing.
  const once = { ...thisBooking(page), isHarmless: isPaypal }
  const address = `${settings.serviceURL}getBooking.php`
  const ended = await waitingRequest(address, { form }, '', once)
  if (ended.ended === 'aborted') return undefined
  const reply = recordIn(ended)
  if (!reply) {
    alerts.alertConnectionError()
    return undefined
  }
  if (!hasError(reply)) return reply
  const { error } = reply
  if (isRecord(error) && typeof error.text === 'string') alerts.alert('Booking Failed', error.text)
  else alerts.alertApiError(124)
  return undefined
}

function thisBooking(page: EventPage): Once {
  return {
    key: 'event_BookingUnanswered',
    content: String(idOf(page)),
    name: 'your booking',
    isAnswer: (reply) => recordIn(reply) !== undefined,
  }
}

function idOf({ event, timeslot }: EventPage) {
  return timeslot?.id ?? event.instance_id
}

function recordIn(reply: Reply): Record<string, unknown> | undefined {
  const answer = jsonOf(reply)
  const first: unknown = Array.isArray(answer) ? answer[0] : answer
  return isRecord(first) ? first : undefined
}

function paymentTypeOf({ PaymentType: type }: FormValues): string {
  return typeof type === 'string' ? type.toLowerCase() : 'paypal'
}

/**
 * A group has the values of its members: one is enough. Other fields may have boxes of the same names. Nobody can fill in what
 * is hidden, nor a formula that waits for an answer.
 */
function isMissing(field: FormField): boolean {
  const { req, name, parts, isWaiting } = field
  const values = field.read()
  const given = Object.hasOwn(values, name) ? [values[name]] : Object.values(values)
  if (!req || isWaiting || !parts.some(({ shown }) => shown)) return false
  return given.length > 0 && given.every(isEmpty)
}

/** Unticked boxes are null, radio buttons without a choice an empty list. A 0 is a value here, unlike in other forms. */
function isEmpty(value: unknown): boolean {
  return value === '' || value === null || (Array.isArray(value) && value.length === 0)
}
