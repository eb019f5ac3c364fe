import { setTimeout as wait } from 'node:timers/promises'
import { readBody } from './http.mjs'

const requestsKept = 20_000

/** What tests say to the stand-in under /control. Their orders come before every endpoint's own answer. */
export function createControl({ world, reset }) {
  let orders = []
  let requests = []
  /** What nobody here can answer. */
  const unknown = new Set()

  const commands = {
    /**
     * How to answer a path: `status`, `body` (JSON or text), `delay` in ms or until "restored", `drop` the connection, or do
     * the work and `lose` the answer, or `hold` it back for some ms. `times` says how often, else always; `sent` is a text that
     * the requests have in a field. With nothing but a delay the usual answer follows.
     */
    'POST control/answer': (order) => {
      orders.unshift(order)
      return {}
    },
    /** Forget the orders, or those for one path and perhaps one app; users and requests stay. */
    'POST control/restore': ({ path, appcode }) => {
      const isMeant = (order) => order.path === path && (!appcode || order.appcode === appcode)
      const ended = path ? orders.filter(isMeant) : orders
      orders = orders.filter((order) => !ended.includes(order))
      for (const { release } of ended) release?.()
      return {}
    },
    /** Other documents for an app: its `tabs` (home comes by itself), what differs in `about` and `appearance`. */
    'POST control/change': ({ appcode, ...documents }) => {
      const { changedApps } = world()
      changedApps[appcode] = { ...changedApps[appcode], ...documents }
      return {}
    },
    /** A new world: sample users only, no orders, no requests. Tells which requests of the old one had no endpoint. */
    'POST control/reset': () => {
      commands['POST control/restore']({})
      requests = []
      reset()
      const missing = [...unknown]
      unknown.clear()
      return missing
    },
    /** Change the rules of the world: `accessSeconds`, `refreshSeconds`, `tellsOnlyLastId` for sent messages. */
    'POST control/rules': (rules) => Object.assign(world().rules, rules),
    /** The requests so far, oldest first; `?path=` picks those whose path ends so. */
    'GET control/requests': (_, url) => {
      const path = url.searchParams.get('path') ?? ''
      return requests.filter((request) => request.path.endsWith(path))
    },
    /** What was ordered or booked and what was paid, each order with the number of its payments. */
    'GET control/books': () => {
      const { orders, purchases, paypal, actions, eventBookings } = world()
      const sold = [
        ...orders,
        ...actions.map(({ id, status, content }) => ({ id, status: Number(status), ...JSON.parse(content) })),
        ...eventBookings.map((one) => ({ ...one, id: one.action_id, status: one.isDue ? 2 : 0 })),
      ]
      const paid = [
        ...purchases.filter((one) => one.paid).map((one) => String(one.action_id)),
        ...[...paypal.values()].filter((one) => one.paid).map((one) => String(one.action)),
      ]
      return sold.map((order) => ({
        ...order,
        payments: paid.filter((id) => id === String(order.id)).length,
      }))
    },
    /** The usage events that arrived. */
    'GET control/events': () => world().events,
  }

  return {
    async command(request, url) {
      const name = `${request.method} ${url.pathname.slice(1)}`
      if (!Object.hasOwn(commands, name)) return { status: 404, body: `No command "${name}"` }
      const text = await readBody(request)
      return { body: commands[name](text ? JSON.parse(text) : {}, url) }
    },

    unknown,

    /** Notes the request and gives what a test ordered for it, if anything. */
    async answerFor(request) {
      requests.push({ ...request, at: Date.now() })
      if (requests.length > requestsKept) requests.shift()

      const order = orders.find(
        ({ path, appcode, sent, times }) =>
          (path === '*' || request.path.endsWith(path)) &&
          (appcode === undefined || appcode === (request.form.appcode ?? request.query.appcode)) &&
          (sent === undefined || JSON.stringify([request.form, request.query]).includes(sent)) &&
          (times === undefined || times > 0),
      )
      if (!order) return undefined
      if (order.times !== undefined) order.times--
      if (order.delay === 'restored') await new Promise((resolve) => (order.release = resolve))
      else if (order.delay) await wait(order.delay)
      if (order.drop) return { drop: true }
      if (order.lose || order.hold) return { lose: order.lose, hold: order.hold }
      if (order.status === undefined && order.body === undefined) return undefined
      return { reply: { status: order.status, body: order.body } }
    },
  }
}
