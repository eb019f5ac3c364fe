import { phone } from '../bridge/phone.ts'
import { alerts } from '../ui/alerts.ts'
import { mask } from '../ui/mask.ts'
import { phoneTimes } from './eventTimes.ts'
import type { EventRecord, EventTimeslot } from './types.ts'

/** Time in ms that the phone takes to show the new entry. */
const comingTime = 1500

export const phoneCalendar = {
  /** Copies an event, at the time of the chosen timeslot, into the phone's calendar. */
  add(event: EventRecord, timeslot?: EventTimeslot): void {
    const { event_name: name, event_place: place } = event
    const { start, end } = phoneTimes(event, timeslot)
    const calendar = phone()?.plugins.calendar
    if (!calendar) {
      alerts.alert('Add to calendar', "Sorry, this function isn't supported on your device.")
      return
    }
    mask.show({ msg: 'Waiting...' })
    setTimeout(() => mask.hide(), comingTime)
    calendar.createEvent(name, place ?? '', name, start, end)
  },
}
