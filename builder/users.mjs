import { randomUUID } from 'node:crypto'

/** The users at the start. */
export function sampleUsers() {
  return [
    user(41, 'Ann Lee', 'ann@wrenfold.example', 'teacake', {
      phone: '01632 960177',
      loyalty: '3.50',
      spent: '42.80',
      addresses: [
        {
          address_id: 1,
          type: 'delivery',
          line1: '3 Lock Cottages',
          city: 'Little Harrowby',
          postal_code: 'HY4 2WL',
          country_code: 'GB',
          use_account_details: 1,
          sort: 0,
        },
      ],
    }),
    user(42, 'Bill Crane', 'bill@wrenfold.example', 'crumpet', { blocked: true }),
    user(43, 'Cara Holt', 'cara@wrenfold.example', 'flapjack', {
      phone: '01632 960243',
      addresses: [
        {
          address_id: 1,
          type: 'delivery',
          line1: '8 Mill Row',
          city: 'Wrenfold',
          postal_code: 'WR1 5TT',
          country_code: 'GB',
          use_account_details: 1,
          sort: 0,
        },
      ],
    }),
  ]
}

function user(id, name, email, password, more = {}) {
  return { id, name, email, password, phone: '', loyalty: '0.00', spent: '0.00', addresses: [], ...more }
}

export function addUser(world, name, email, password, more) {
  const added = user(Math.max(...world.users.map(({ id }) => id), 100) + 1, name, email, password, more)
  world.users.push(added)
  return added
}

export function userByEmail(world, email) {
  const wanted = String(email ?? '')
    .trim()
    .toLowerCase()
  return wanted ? world.users.find((one) => one.email.toLowerCase() === wanted) : undefined
}

/** A new token, and when it ends as the services write times. */
export function issueToken(world, owner, kind) {
  const token = `${kind}-${randomUUID()}`
  const seconds = kind === 'access' ? world.rules.accessSeconds : world.rules.refreshSeconds
  const expires = Date.now() + seconds * 1000
  world.tokens.set(token, { user: owner.id, kind, expires })
  return { token, expiry: new Date(expires).toISOString() }
}

/** The user whom a token of this kind still admits. */
export function userOfToken(world, token, kind, userId) {
  const held = world.tokens.get(token)
  if (!held || held.kind !== kind || held.expires <= Date.now() || String(held.user) !== String(userId))
    return
  return world.users.find(({ id }) => id === held.user)
}

const refused = { body: { success: false, error: 'invalid_auth' } }

/** The user of an authorization text like "VMFQAV:token:user id:device id". */
export function userOf({ headers, form, world }) {
  const [scheme, token, userId] = String(headers.authorization || form.authString || '').split(':')
  return scheme === 'VMFQAV' ? userOfToken(world, token, 'access', userId) : undefined
}

/** Wraps an endpoint that needs a logged-in user; it gets the `user` with the request. */
export const authorised = (answer) => (request) => {
  const user = userOf(request)
  return user ? answer({ ...request, user }) : refused
}
