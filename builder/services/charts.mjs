import { areaJson } from '../areas.mjs'

/** `chosenProfiles`: the profile of each user who has chosen one; `ratings`: what users think of the answers. */
export const remember = () => ({ chosenProfiles: new Map(), ratings: [] })

export const settings = (address) => ({ analytics_base_url: `${address}/analytics/mobileApp/` })

const mostDays = 31
const day = 86_400_000
const colours = { chart_color: '#b4552d', chart_text_color: '#20302b', chart_background_color: '#f4efe4' }

const read = (address) => areaJson('charts', 'answers.json', address)

/** Wraps an endpoint that only knows people with an account. */
const known = (answer) => (request) =>
  request.world.users.some(({ id }) => String(id) === request.query.key)
    ? answer(request)
    : { body: { introduction: 'key incorrect' } }

export const endpoints = {
  'GET services/getAlerts.php': async ({ address }) => {
    const { suggestions } = await read(address)
    const date = (at) => new Date(Date.now() - at * day).toISOString().slice(0, 10)
    return { body: { alerts: suggestions.map((command, at) => ({ command, date: date(at) })) } }
  },

  'GET analytics/mobileApp/getdata.php5': async ({ query, address }) => {
    const { answers } = await read(address)
    const found = answers.find(({ words }) => new RegExp(words, 'i').test(query.command))
    if (!found) return { body: { introduction: 'error' } }
    const { words: _, data, ...answer } = found
    if (!data) return { body: { id: '900', ...answer } }
    const points = Array.isArray(data) ? data : daysOf(query, data === 'growing')
    const total = points.reduce((sum, { value }) => sum + Number(value), 0)
    const chart_total = data === 'growing' ? points.at(-1).value : String(total)
    return {
      body: { id: String(901 + answers.indexOf(found)), ...answer, ...colours, chart_total, data: points },
    }
  },

  'GET analytics/mobileApp/userfeedback.php5': ({ query, world }) => {
    world.ratings.push(query)
    return { type: 'text/plain', body: 'Thanks' }
  },

  'GET analytics/mobileApp/showprofiles.php5': known(async ({ address }) => ({
    body: { introduction: (await read(address)).profiles },
  })),

  'GET analytics/mobileApp/getactiveprofile.php5': known(({ query, world }) => ({
    body: { introduction: [{ id: world.chosenProfiles.get(query.key) ?? '5' }] },
  })),

  // Its quotes are as the service sends them.
  'GET analytics/mobileApp/updateprofile.php5': known(({ query, world }) => {
    world.chosenProfiles.set(query.key, query.id)
    return { type: 'text/html; charset=utf-8', body: '{"introduction":"{"result":"1"}"}' }
  }),
}

/** A figure for each day of the range, or the sum up to it. */
function daysOf({ startdate, enddate }, isGrowing) {
  const [start, end] = [startdate, enddate].map((text) => Date.parse(text))
  const count = Math.min(mostDays, Math.max(1, Math.round((end - start) / day) + 1))
  let sum = 0
  return Array.from({ length: count }, (_, at) => {
    const date = new Date(start + at * day)
    const value = ([0, 6].includes(date.getUTCDay()) ? 60 : 25) + ((date.getUTCDate() * 7) % 19)
    sum += value
    return { label: String(at + 1), value: String(isGrowing ? sum : value) }
  })
}
