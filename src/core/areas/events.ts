import type { Tab } from '../types.ts'

/** What the player's shared code knows of events and bookings: variables, with their values before the start. */
export const eventsState = {
  event_is_in_app: undefined as boolean | undefined,
  global_event_tab: undefined as unknown,
  global_detailsEvent_tab: undefined as unknown,
  /** Taps on events count only while it is true; a number is the timer that makes it so. */
  events_tapSafe: false as boolean | number,
}

/** What `events/` does for code that can't import it. */
export interface EventsCalls {
  /** Opens an events tab over what is on show. */
  showEventsWidget(tab: Tab): void
}
