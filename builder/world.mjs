import { randomUUID } from 'node:crypto'

/** What the services remember: users, their tokens, what devices reported. A reset makes a new one. */
export function createWorld() {
  return {
    users: [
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
            sort: 0,
          },
        ],
      }),
      user(42, 'Bill Crane', 'bill@wrenfold.example', 'crumpet', { blocked: true }),
    ],
    /** Token → { user, kind: 'access' or 'refresh', expires in ms }. */
    tokens: new Map(),
    /** Verification code asked for → the e-mail address it was sent to. */
    codes: new Map(),
    optOuts: new Map(),
    events: [],
    rules: { accessSeconds: 3600, refreshSeconds: 90 * 24 * 3600 },
  }
}

export function user(id, name, email, password, more = {}) {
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
