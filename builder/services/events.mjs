import { areaJson } from '../areas.mjs'

/** `eventBookings`: who has booked what, each with the id of the event's day or timeslot. */
export const remember = () => ({ eventBookings: [] })

const day = 86_400_000

export const endpoints = {
  'POST services/getBooking.php': async ({ form, world, address }) => {
    const events = await calendar(address)
    if (form.action === 'book') return { body: book(events, form, world) }
    const mine = world.eventBookings.filter(({ uuid }) => uuid === form.uuid)
    const shown = events.map((event) => withBookings(event, world, mine))
    return {
      body: {
        action: form.action,
        events:
          form.action === 'user'
            ? shown.filter(isBooked).map((event) => ({ ...event, bookable: '1' }))
            : shown.filter((event) => isAsked(event, form)),
      },
    }
  },
}

/** Every event from the last months to the next year, in order, whenever somebody asks. */
async function calendar(address) {
  const series = await areaJson('events', 'events.json', address)
  const today = Math.floor(Date.now() / day)
  // The first day of 1970 was a Thursday.
  const sunday = today - ((today + 4) % 7)
  const dated = []
  for (let week = -10; week <= 52; week++) {
    for (const { weekday, weeks, ...event } of series) {
      if (weekday === undefined || (Math.floor(sunday / 7) + week) % weeks !== 0) continue
      const event_date = new Date((sunday + week * 7 + weekday) * day).toISOString().slice(0, 10)
      dated.push(occurrence(event, event_date))
    }
  }
  dated.sort((a, b) => a.event_date.localeCompare(b.event_date))
  return [...dated, ...series.filter(({ weekday }) => weekday === undefined)]
}

function occurrence(event, event_date) {
  const instance_id = `${event.event_id}-${event_date}`
  const timeslots = event.timeslots?.map((slot) => ({ ...slot, id: `${instance_id}-${slot.id}` }))
  return { ...event, event_date, instance_id, timeslots, booked: '0' }
}

/** `month` "3-2024", `range` "12-month", and perhaps the first month's `day` to begin with. */
function isAsked({ event_date }, { month, range, day: first = '01' }) {
  if (!event_date) return true
  const [number, year] = month.split('-').map(Number)
  const from = `${year}-${String(number).padStart(2, '0')}-${first}`
  const to = new Date(Date.UTC(year, number - 1 + parseInt(range), 1)).toISOString().slice(0, 10)
  return event_date >= from && event_date < to
}

function withBookings(event, { eventBookings }, mine) {
  const update = (id, { slots }) => {
    const taken = eventBookings.filter((one) => one.id === id).reduce((sum, { places }) => sum + places, 0)
    const left = Number(slots) > 0 ? Math.max(0, slots - taken) : slots
    return {
      slots: left === undefined ? left : String(left),
      booked: mine.some((one) => one.id === id) ? '1' : '0',
    }
  }
  const timeslots = event.timeslots?.map((slot) => ({ ...slot, ...update(slot.id, slot) }))
  return { ...event, ...update(event.instance_id, event), timeslots }
}

function isBooked({ booked, timeslots = [] }) {
  return booked === '1' || timeslots.some((slot) => slot.booked === '1')
}

function book(events, { event_id: id, uuid, data, action_processed }, { eventBookings }) {
  const event = events.find(
    ({ instance_id, timeslots = [] }) => instance_id === id || timeslots.some((slot) => slot.id === id),
  )
  if (!event) return { error: { text: 'This event is not ours any more.' } }
  const action_id = `booking-${eventBookings.length + 1}`
  eventBookings.push({
    id,
    uuid,
    action_id,
    places: Number(data.places),
    event: event.event_name,
    guest: data.name,
    user: data.user_id,
    at: Date.now(),
    isDue: action_processed === '2',
  })
  return {
    action_id,
    message: `<b>See you there!</b><br>${event.event_name}`,
  }
}
