import type { CalendarView } from './calendarView.ts'
import type { EventsContainer } from './container.ts'
import type { EventsWidget } from './eventList.ts'
import type { EventPage } from './eventPage.ts'
import type { Repository } from './repository.ts'

interface Screens {
  Repository: typeof Repository
  EventsContainer: typeof EventsContainer
  EventsWidget: typeof EventsWidget
  EventPage: typeof EventPage
  CalendarView: typeof CalendarView
}

/**
 * The screens of events tabs, under the names by which patches replace them. They open each other, so each looks here for
 * the next; `events.ts` puts them in.
 */
export const Events = {} as Screens
