import { html, nothing } from 'lit-html'
import { platformInfo } from '../core/platformInfo.ts'
import type { Tab } from '../core/types.ts'
import { prices } from '../core/prices.ts'
import { Component, Panel, type Item } from '../screen/index.ts'
import { SelectField } from '../screen/fields.ts'
import { openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { localiseText } from '../ui/localiseText.ts'
import { localTime } from '../ui/localTime.ts'
import { feedHtml } from '../ui/ownerHtml.ts'
import { stateButton, stateView } from '../ui/stateView.ts'
import { readDay } from './days.ts'
import { eventContent } from './eventContent.ts'
import { hasBegun, timeslotText } from './eventTimes.ts'
import { phoneCalendar } from './phoneCalendar.ts'
import { placesOf, priceOf, takePlaces, takesBookings, timeslotsOf } from './places.ts'
import type { EventRecord, EventTimeslot } from './types.ts'

const label = localiseText.from('tab-booking|label', { case: 'title' })

/** The page of one event: what it is about, what is left of it, and the way to book it. */
export class EventPage {
  readonly event: EventRecord
  /** The tab that takes the bookings. */
  readonly tab: Tab | undefined
  /** The event was opened from the user's own bookings. */
  private readonly isBooking: boolean
  private readonly content = new Component({ cls: 'event_blob' })
  private readonly left = new Component({ cls: 'events_bookNow_text' })
  private readonly timeslots: SelectField
  private readonly places: SelectField
  private readonly price = new Component({ cls: 'book_price' })
  private readonly bookedLabel: Component
  private readonly action = new Component({ cls: 'events_bookNow_button' })

  constructor(event: EventRecord, { tab, areBookings }: { tab?: Tab | undefined; areBookings: boolean }) {
    this.event = event
    this.tab = tab
    this.isBooking = areBookings
    const slots = timeslotsOf(event)
    // Whoever opens a booking of theirs sees the time that they have booked, others the first that they can have.
    const isMeant = (slot: EventTimeslot) => {
      const { isBooked, limit } = placesOf(event, slot)
      return areBookings ? isBooked : limit > 0 && !hasBegun(event, slot)
    }
    this.timeslots = new SelectField({
      name: 'book_timeslots',
      label: label('time slot'),
      options: slots.map((slot) => ({ value: slot.id, text: timeslotText(slot) })),
      value: slots.find(isMeant)?.id,
      hidden: slots.length === 0,
    })
    this.timeslots.addCls('book_input')
    this.places = new SelectField({ name: 'book_places', label: label('places') })
    this.bookedLabel = new Component({
      cls: 'events_booked_label',
      content: localiseText.getText('tab-booking|label|booked', { case: 'sentence' }),
    })
    this.timeslots.on('change', () => {
      this.places.reset()
      // The message of a booking was about the one before.
      this.offer()
      this.update()
    })
    this.places.on('change', () => this.showPrice())
  }

  /** The chosen one, of an event that has some. Where nothing can be booked, there is none to choose. */
  get timeslot(): EventTimeslot | undefined {
    if (!takesBookings(this.event)) return undefined
    return timeslotsOf(this.event).find(({ id }) => id === this.timeslots.getValue())
  }

  get placeCount(): number {
    return Number(this.places.getValue()) || 1
  }

  open(): void {
    openPage({
      tab: this.tab,
      title: this.event.event_name,
      items: [this.content, ...(takesBookings(this.event) ? [this.bookingBlock()] : [])],
      buttons: this.calendarButton(),
    })
    void this.loadContent()
  }

  /** False when it has begun: the user has been told. */
  isAhead(): boolean {
    if (!hasBegun(this.event, this.timeslot)) return true
    alerts.alert('Booking Failed', 'Selected Date or Time is in the past.')
    return false
  }

  /** Notes the places as taken. They may still have to be paid for. */
  take(): void {
    takePlaces(this.timeslot ?? this.event, this.placeCount)
  }

  /** Shows what can be booked of the event or its timeslot. */
  update(): void {
    const { left, limit, isBooked } = placesOf(this.event, this.timeslot)
    this.left.setContent(
      left > 0
        ? html`${label('places left')}: <span class="event_slots">${left}</span>`
        : html`${left === 0 ? `${label('fully booked')}.` : nothing}`,
    )
    const counts = Array.from({ length: Math.max(0, limit) }, (_, at) => at + 1)
    this.places.setOptions(counts.map((value) => ({ value, text: String(value) })))
    this.places.setHidden(limit < 2)
    this.bookedLabel.setHidden(!isBooked)
    this.price.setHidden(limit < 1)
    this.action.setHidden(limit < 1 || (this.isBooking && (isBooked || placesOf(this.event).isBooked)))
    this.showPrice()
  }

  /** The booking is complete, and its message stands where the button was. */
  finish(message: string): void {
    this.update()
    this.action.show()
    this.action.setContent(feedHtml(message))
  }

  private async loadContent(): Promise<void> {
    if (!this.event.content) this.content.setContent(stateView('loading'))
    const isComplete = await eventContent.complete(this.event)
    const retry = () => void this.loadContent()
    this.content.setContent(isComplete ? eventContent.draw(this.event) : stateView('failed', { retry }))
  }

  private bookingBlock(): Panel {
    this.offer()
    const notice = this.timeslot ? localTime.timezoneNoticeString() : ''
    const block = new Panel({
      cls: 'events_bookNow',
      items: [
        this.left,
        this.timeslots,
        { xtype: 'component', cls: 'book_notice', content: notice },
        this.places,
        this.price,
        this.bookedLabel,
        this.action,
      ],
    })
    this.update()
    return block
  }

  private offer(): void {
    const text = localiseText.getText('tab-booking|button|request booking', { case: 'title' })
    this.action.setContent(stateButton(text, () => void this.book()))
  }

  private showPrice(): void {
    const price = priceOf(this.event, this.placeCount)
    this.price.setContent(price > 0 ? prices.formatPriceWithSymbol(price) : '')
  }

  private async book(): Promise<void> {
    if (!this.isAhead()) return
    const screen = await fetchScreen(import('./booking.ts'))
    screen?.booking.open(this)
  }

  /** Only the native shell reaches the phone's calendar. */
  private calendarButton(): Item[] {
    if (!platformInfo.isNative() || !readDay(this.event.event_date)) return []
    const add = () => phoneCalendar.add(this.event, this.timeslot)
    return [
      { xtype: 'spacer' },
      button.createHeaderIconConfig({ iconCls: 'add', label: 'Add to calendar', handler: add }),
    ]
  }
}
