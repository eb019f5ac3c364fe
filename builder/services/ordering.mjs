import { creditOf } from '../actions.mjs'
import { areaJson } from '../areas.mjs'

/** The orders that have arrived, the oldest first: { id, status, user, items, … } as the player has written them. */
export const remember = () => ({ orders: [] })

const slotMinutes = 30

/** Half-hour slots from the next full or half hour on; the kitchen can't take any more for the second one. */
function timeslots() {
  const length = slotMinutes * 60_000
  const first = Math.ceil(Date.now() / length) * length
  return Array.from({ length: 16 }, (_, at) => ({
    startTime: new Date(first + at * length).toISOString(),
    endTime: new Date(first + (at + 1) * length).toISOString(),
    isUnavailable: at === 1,
  }))
}

/** 2,000 dishes in 60 categories, for two locations. */
function longMenu() {
  const menuitems = Array.from({ length: 2000 }, (_, at) => ({
    id: String(at + 1),
    name: `Dish ${at + 1}`,
    price: String(3 + (at % 40) / 4),
    image: '',
    category: `Category ${(at % 60) + 1}`,
    subcategory: '',
    description: 'Made to order, with whatever the season has',
    out_of_stock: at % 25 === 0 ? '1' : '0',
    location_id: String(at % 3),
  }))
  return { menuitems, clientdetails: { loyalty_available: null } }
}

/** The delivery area of a postcode; null where nobody delivers. */
export function areaOf(postcode = '') {
  return /^HY4/i.test(postcode) ? { deliveryCost: 2.5, freeDeliveryOrderValue: 25 } : null
}

/** Menu, order times and orders. */
export const endpoints = {
  'GET services/getMenu-v3.php': async ({ query, address }) => ({
    body: query.appcode?.startsWith('wrenfold-longmenu')
      ? longMenu()
      : await areaJson('ordering', 'menu.json', address),
  }),
  'GET services/getLoyalty.php': () => ({ body: [{ loyalty_percent: '5' }] }),
  'GET services/getOrderingTimes.php': () => ({
    body: {
      success: true,
      timeslots: timeslots(),
      timeslotConfig: { timeslotDuration: slotMinutes, maxOrdersPerTimeslot: 4 },
      openingTimes: null,
      openingTimes_holiday: [],
      orderFulfilmentTimes: { collection: '0m', delivery: '45m' },
    },
  }),
  'POST services/sendOrderDeliveryArea.php': ({ form }) => ({
    body: areaOf(form.postcode) ? { match: true, area: areaOf(form.postcode) } : { match: false },
  }),
  'POST services/sendOrder.php': ({ form, world }) => {
    const order = JSON.parse(form.order)
    if (!order) {
      const order_message = 'Please complete your contact details.'
      return { body: [{ order_status: 'error', order_icon: '/images/error.png', order_message }] }
    }
    const id = String(900 + world.orders.length + 1)
    const user = world.users.find((one) => String(one.id) === form.user_id)
    const credit = user && creditOf(world, user) - (order.redeem_info?.discount ?? 0)
    world.orders.push({ ...order, id, status: Number(form.status), user: form.user_id, at: Date.now() })
    const reply = {
      order_status: 'success',
      order_icon: '/images/success.png',
      order_message: '<b>Thank you!</b><br>We have your order and will start at once.',
      order_id: id,
      loyalty_available: credit,
    }
    return { body: [reply] }
  },
  'POST api/payment/staff.php': async ({ form, world, address }) => {
    const { password } = await areaJson('ordering', 'about.json', address)
    const order = world.orders.find(({ id }) => id === form.orderID)
    if (form.a !== 'co' || form.pass !== password || !order) return { body: { success: false } }
    order.status = 0
    return { body: { success: true } }
  },
}
