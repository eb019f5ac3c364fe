import { publish } from '../core/publish.ts'
import { bookingTab } from './eventList.ts'
import { events } from './events.ts'
import { Events } from './screens.ts'

/** What patches find of events on the page. */
export function publishNames(): void {
  publish({ Events })
  publish(events)
  publish(bookingTab)
}
