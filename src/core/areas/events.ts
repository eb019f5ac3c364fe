/** What the player's shared code knows of events and bookings: variables, with their values before the start. */
export const eventsState = {
  event_is_in_app: undefined as boolean | undefined,
  global_event_tab: undefined as unknown,
  global_detailsEvent_tab: undefined as unknown,
}

/** What `events/` does for code that can't import it: nothing so far. */
export interface EventsCalls {}
