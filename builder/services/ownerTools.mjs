import { recentActions } from '../actions.mjs'
import { escapeHtml } from '../http.mjs'

/** `completedActions`: the ids that the owner has ticked off. */
export const remember = () => ({ completedActions: new Set(['9002']), scheduledPushes: [] })

export const settings = (address) => ({ geocodingServiceURL: `${address}/maps/api/geocode/json` })

const day = 86_400_000
const names = ['Ada', 'Ben', 'Cleo', 'Dev', 'Esme', 'Finn', 'Gita', 'Hugo', 'Iris', 'Jonah']
const families = ['Ashby', 'Bell', 'Carver', 'Dunn', 'Ellis', 'Frost', 'Greer', 'Hale', 'Irwin', 'Judd']

const actions = [
  { action_type: 'takeaway', user_fullname: 'ann LEE', what: '2 cheese scones, 1 pot of tea' },
  {
    action_type: 'form',
    action_subtype: 'booking',
    user_fullname: 'Bill Crane',
    what: 'Supper by the Water',
  },
  { action_type: 'form', user_username: 'cleo', what: 'A cake for twelve, without nuts' },
  { action_type: 'shoporder', what: 'Stoneware Bowl' },
].map((action, position) => ({ ...action, action_id: String(9001 + position) }))

export const endpoints = {
  'GET services/getAnalytics.php': ({ query }) => {
    const [begin, end] = [query.begin, query.end].map((text) => Date.UTC(...monthsFromZero(text)))
    const points = []
    for (let time = begin; time <= end; time += day) {
      const date = new Date(time)
      const name = date.toLocaleDateString('en-GB', { day: 'numeric', month: 'short', timeZone: 'UTC' })
      const isWeekend = [0, 6].includes(date.getUTCDay())
      const views = (isWeekend ? 70 : 40) + ((date.getUTCDate() * 7) % 23)
      points.push({ name, Views: views, Orders: String(Math.round(views / 6)) })
    }
    return { type: 'text/html; charset=utf-8', body: JSON.stringify(points) }
  },

  'POST services/getTabs_crmUsers.php': ({ world }) => ({
    body: [
      ...world.users.map((user) => ({ user_id: String(user.id), label: user.name })),
      ...Array.from({ length: 10_000 }, (_, position) => ({
        user_id: String(1000 + position),
        label: `${names[position % 10]} ${families[Math.floor(position / 10) % 10]} ${position + 1}`,
      })),
    ],
  }),

  'POST services/doAdvPUSH.php': ({ form, world }) => {
    world.scheduledPushes.push(form)
    return { body: { success: true } }
  },

  'POST maps/api/geocode/json': ({ query }) => ({
    body: /^HY/i.test(query.address)
      ? { status: 'OK', results: [{ geometry: { location: { lat: 51.5, lng: -0.12 } } }] }
      : { status: 'ZERO_RESULTS', results: [] },
  }),
}

/** What the customers of an app have done. */
export function customerActions(world) {
  const today = new Date().toISOString().slice(0, 10)
  const earlier = actions.map(({ what: _, ...action }) => ({
    ...action,
    action_datetime: `${today} 09:30:00`,
  }))
  return [...recentActions(world), ...earlier].map((action) => ({
    ...action,
    action_completed: world.completedActions.has(action.action_id) ? '1' : '0',
  }))
}

/** The page of one of them, or its change. */
export function customerAction({ action_id: id, completed }, world) {
  const { completedActions } = world
  if (completed === 'true') completedActions.add(id)
  if (completed === 'false') completedActions.delete(id)
  const known = [...recentActions(world), ...actions].find(({ action_id }) => action_id === id)
  const { what = textOf(known), user_fullname = 'A guest' } = known ?? {}
  const state = completedActions.has(id) ? 'Complete' : 'Tap here to set as complete'
  return `<div class="action_blob">
    <table><tr><th>For</th><td>${escapeHtml(user_fullname)}</td></tr><tr><th>What</th><td>${escapeHtml(what)}</td></tr></table>
    <div class="action_blob_complete">${state}</div>
  </div>`
}

function textOf(action) {
  const { items = [], note } = JSON.parse(action?.action_blob ?? '{}')
  return [...items.map(({ name }) => name), note].filter(Boolean).join(', ')
}

function monthsFromZero(text) {
  const [year, month, date] = text.split('-').map(Number)
  return [year, month - 1, date]
}
