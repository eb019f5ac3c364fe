import { html, type TemplateResult } from 'lit-html'
import { deviceId } from '../../core/device.ts'
import { isRecord } from '../../core/isRecord.ts'
import { jsonOf } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { stringTools } from '../../core/tools/string.ts'
import { alerts } from '../../ui/alerts.ts'
import { dates } from '../../ui/dates.ts'
import { dateTools } from '../../ui/dateTools.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { localTime } from '../../ui/localTime.ts'
import { ModalActionSheet, type SheetAction } from '../../ui/modalActionSheet.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import type { Timeslot } from '../types.ts'
import { openingTimes } from './openingTimes.ts'

export interface OrderingTimesData {
  success?: unknown
  timeslots?: Timeslot[] | null
  /** A duration of 0 stands for a business without timeslots. */
  timeslotConfig?: { timeslotDuration?: number | string; maxOrdersPerTimeslot?: number | null } | null
  openingTimes?: unknown
  openingTimes_holiday?: unknown
  /** How long an order takes at least, as an interval text. */
  orderFulfilmentTimes?: Partial<Record<LeadTime, string>> | null
}

type LeadTime = 'collection' | 'delivery'

/** What the customer has answered: a timeslot, "asap" or "cancel". */
export interface TimeChoice {
  ref?: unknown
  timeslot?: Timeslot
}

/** False keeps the picker open. */
type TimeCallback = (choice: TimeChoice, action?: SheetAction, sheet?: ModalActionSheet) => unknown

interface PickerOptions {
  title?: string
  callback?: TimeCallback
  orderFulfilmentType?: LeadTime
  /** How old in seconds the times may be. */
  maximumAge?: number
}

/** The times for which an order can be placed, as the business has them now. */
export class OrderingTimes {
  /** The one that was opened last. */
  picker: ModalActionSheet | undefined
  private data: OrderingTimesData | false = false
  private fetchedAt: number | undefined

  /** The times, or false when they can't be had. Without an age the first answer is good for the whole run. */
  async getOrderingTimesData(maximumAge = Infinity): Promise<OrderingTimesData | false> {
    const age = this.fetchedAt === undefined ? Infinity : (Date.now() - this.fetchedAt) / 1000
    if (this.fetchedAt === undefined || age > maximumAge) {
      this.data = await this.fetchTimes()
      if (this.data) this.fetchedAt = Date.now()
    }
    return this.data
  }

  async getTimeslots(maximumAge?: number) {
    const data = await this.getOrderingTimesData(maximumAge)
    return data && data.timeslots
  }

  async getTimeslotConfig(maximumAge?: number) {
    const data = await this.getOrderingTimesData(maximumAge)
    return data && data.timeslotConfig
  }

  async getOrderFulfilmentTimes(maximumAge?: number) {
    const data = await this.getOrderingTimesData(maximumAge)
    return data && data.orderFulfilmentTimes
  }

  /** Whether the business works without timeslots; null when it doesn't say. */
  async isTimeslotsDisabled(maximumAge?: number): Promise<boolean | null> {
    const config = await this.getTimeslotConfig(maximumAge)
    return config ? String(config.timeslotDuration) === '0' : null
  }

  /** Why nothing can be ordered now, as markup; false when something can. */
  getOrderingClosure(): { reasonTitle: string; reason: string } | false {
    const slots = (this.data && this.data.timeslots) || []
    if (slots.some(({ isUnavailable }) => !isUnavailable)) return false
    const isOnlyWhileOpen = state.json_AboutInfo?.order_while_open === '1'
    const closure = openingTimes.holidayClosureForDate() || (isOnlyWhileOpen && openingTimes.closureForDate())
    const reason = 'There are currently no available timeslots to fulfil your order.'
    return {
      reasonTitle: localiseText.getText('alert|title|sorry', { case: 'title' }),
      reason: closure ? `${reason}<br><br>${stringTools.escapeHtml(closure.reason)}` : reason,
    }
  }

  /** Asks when the order is wanted. Businesses without timeslots serve it as soon as possible, and nobody is asked. */
  async showTimeslotPicker(options: PickerOptions = {}): Promise<void> {
    const { title, callback, orderFulfilmentType: type, maximumAge = 10 } = options
    const data = await this.getOrderingTimesData(maximumAge)
    if (!data) {
      alerts.alertSorry('Could not get available ordering times. Please try again later.')
      return
    }
    if (data.timeslots === null && (await this.isTimeslotsDisabled())) {
      callback?.({ ref: 'asap' })
      return
    }
    const closure = this.getOrderingClosure()
    if (closure) {
      alerts.alert(closure.reasonTitle, closure.reason)
      return
    }
    const leadTime = type && data.orderFulfilmentTimes?.[type]
    const earliest = leadTime ? dateTools.addIntervalString(new Date(), leadTime) : undefined
    const slots = (data.timeslots ?? []).filter(
      ({ startTime }) => !earliest || readTime(startTime) >= earliest,
    )
    this.picker = new ModalActionSheet({
      title,
      data: slots.map(pickerItem),
      isGrouped: true,
      buttons: slots.length > 0 ? [] : [{ title: 'As soon as possible', ref: 'asap' }],
      callback,
      height: slots.length > 0 ? state.app_height - 120 : null,
    })
  }

  async fetchTimes(): Promise<OrderingTimesData | false> {
    const query = { appcode: settings.appcode, uuid: deviceId() }
    const reply = await waitingRequest(
      `${settings.serviceURL}getOrderingTimes.php`,
      { query, fresh: true },
      '',
    )
    const data = jsonOf(reply) as OrderingTimesData
    if (!isRecord(data)) return false
    if (data.success === true) {
      openingTimes.setOpeningTimes(data.openingTimes)
      openingTimes.setOpeningTimesHoliday(data.openingTimes_holiday)
    }
    // Times that are no list are as good as none.
    return Array.isArray(data.timeslots || []) && data
  }
}

export const orderingTimes = new OrderingTimes()

/** A time as the server writes it; one without a zone is on the phone's clocks. */
export function readTime(text: string): Date {
  return dates.inZone(text, dates.phoneZone())
}

function pickerItem(timeslot: Timeslot) {
  const { startTime, endTime, isUnavailable } = timeslot
  // One that begins at midnight belongs to the evening before.
  const day = new Date(readTime(startTime).getTime() - 1000)
  return {
    html: html`<div class="timeslot_item ${isUnavailable ? 'unavailable' : ''}">
      ${clock(startTime)} – ${clock(endTime)}
    </div>`,
    group: dates.format(day, 'D MMM'),
    timeslot,
  }
}

function clock(text: string): TemplateResult {
  const time = readTime(text)
  return localTime.istimeFormat12hr()
    ? html`${dates.format(time, 'hh:mm')} <small>${dates.format(time, 'A')}</small>`
    : html`${dates.format(time, 'HH:mm')}`
}
