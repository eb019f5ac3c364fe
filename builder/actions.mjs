/** Whether a payment, by whichever way, has come in for an order or a booking. */
function isPaid({ paypal, purchases }, id) {
  return (
    [...paypal.values()].some(({ action, paid }) => paid && action === id) ||
    purchases.some(({ action_id, paid }) => paid && String(action_id) === id)
  )
}

/** Orders that were placed in this run, without those that still wait for their payment. */
function placedOrders(world) {
  return world.orders.filter(({ id, status }) => status === 0 || isPaid(world, id))
}

/** What was typed into a form, without its pictures. Records and rooms chosen in it are nested. */
function textsIn(value) {
  if (typeof value === 'object') return Object.values(value).flatMap(textsIn)
  return value && value.length < 1000 ? [value] : []
}

/** What customers have ordered, booked and sent in this run, the latest first, as histories show it. */
export function recentActions(world) {
  const bookings = world.eventBookings.filter(({ action_id: id, isDue }) => !isDue || isPaid(world, id))
  const actions = [
    ...placedOrders(world).map(({ id, status: _, user, at, ...order }) => ({
      action_id: id,
      action_type: 'takeaway',
      user,
      at,
      order_status: 'received',
      action_blob: JSON.stringify(order),
    })),
    ...bookings.map(({ action_id, user, at, event, places }) => ({
      action_id,
      action_type: 'form',
      action_subtype: 'booking',
      user,
      at,
      action_blob: JSON.stringify({ note: `${event}, places: ${places}` }),
    })),
    ...world.forms.map(({ action_id, user, at, fields }) => ({
      action_id,
      action_type: 'form',
      user,
      at,
      action_blob: JSON.stringify({ note: textsIn(fields).join(', ') }),
    })),
  ]
  return actions
    .sort((one, other) => other.at - one.at)
    .map(({ at, user, ...action }) => ({
      ...action,
      user_id: user,
      user_fullname: world.users.find(({ id }) => String(id) === user)?.name,
      action_datetime: new Date(at).toISOString().slice(0, 19).replace('T', ' '),
    }))
}

/** Each dish of an order, then what it costs more or less than they do: pairs of a name and an amount. */
export function billOf(order) {
  const { items, fees = [], discounts = [] } = order
  // The mark of a delivery has no name.
  const dishes = items.filter(({ name }) => name).map(({ name, ordered_price }) => [name, ordered_price])
  const others = [
    ['Collection', -(order.collection_discount ?? 0)],
    ['Delivery', order.delivery_price ?? 0],
    ...fees.map(({ title, value }) => [title, value]),
    ['Payment', order.paypal_fee ?? order.transaction_fee ?? 0],
    ...discounts.map(({ value }) => ['Offer', -value]),
    ['Credit', -(order.redeem_info?.discount ?? 0)],
  ]
  return [...dishes, ...others.filter(([, amount]) => Number(amount) !== 0)]
}

/** What is left of a customer's credit after the orders that were paid with it. */
export function creditOf(world, { id, loyalty }) {
  const own = placedOrders(world).filter(({ user }) => user === String(id))
  return own.reduce((left, { redeem_info }) => left - Number(redeem_info?.discount ?? 0), Number(loyalty))
}
