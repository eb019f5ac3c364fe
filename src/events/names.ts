// This import comes first, so that the classes are there when the files below refer to them.
import { Events, events } from './events.ts'
import { publish } from '../core/publish.ts'
import { bookingTab } from './eventList.ts'

/** What patches find of events on the page. */
export function publishNames(): void {
  publish({ Events })
  publish(events)
  publish(bookingTab)
}
