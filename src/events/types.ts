/** One event as the service sends it. Numbers may come as texts. */
export interface EventRecord {
  event_id: string | number
  event_name: string
  /** "2024-03-05"; none for an event without a date. */
  event_date?: string | null
  /** "18:00" on the clocks of the business; seconds may follow. */
  event_time_from?: string | null
  event_time_to?: string | null
  event_place?: string | null
  event_image?: string | null
  /** The heading of an event without a date. */
  event_group?: string | null
  /** What its page shows; it is asked for when it did not come along. */
  content?: readonly ContentBlock[] | '' | null
  /** Places left: -1 without limit, 0 fully booked. Without it nothing can be booked. */
  slots?: string | number | false | null
  /** This user has booked. */
  booked?: string | number | boolean | null
  /** How many places this user may book. */
  bookable?: string | number | null
  timeslots?: readonly EventTimeslot[] | null
  /** Of one place. */
  booking_price?: string | number | null
  /** What is booked when there is no timeslot. */
  instance_id?: string | number
}

export interface EventTimeslot {
  id: string | number
  from: string
  to?: string | null
  slots?: string | number | null
  booked?: string | number | boolean | null
}

export interface ContentBlock {
  /** "html" or "youtube". */
  type: string
  content_blob?: string | null
  youtube_url?: string | null
  youtube_id?: string | null
  youtube_thumb?: string | null
}
