import type { Tab } from '../types.ts'

/** What the player's shared code knows of events and bookings: variables, with their values before the start. */
export const eventsState = {
  event_is_in_app: undefined as boolean | undefined,
}

/** What `events/` does for code that can't import it. */
export interface EventsCalls {
  /** Opens an events tab over what is on show. */
  showEventsWidget(tab: Tab): void
}
