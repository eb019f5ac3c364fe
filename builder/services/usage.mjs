export const remember = () => ({ events: [], optOuts: new Map() })

/** What devices report, and what they ask about themselves. */
export const endpoints = {
  'POST services/analytics/event.php': ({ form, world }) => {
    const { data_array: events = {}, ...common } = form
    for (const event of Object.values(events)) world.events.push({ ...common, ...event })
    return { body: {} }
  },
  'POST services/analytics/attributes.php': () => ({ body: {} }),
  'GET api/user/user.php': ({ query, world }) => {
    const user = world.users.find(({ id }) => String(id) === query.user_id)
    return {
      body: { info: { hasPastOrders: Number(user?.spent ?? 0) > 0, isBlocked: user?.blocked === true } },
    }
  },
  'GET api/user/preferences.php': ({ query, world }) => {
    const device = `${query.appcode} ${query.uuid}`
    if (query.a === 'update') world.optOuts.set(device, Number(query.notificationOptOut) || 0)
    return { body: { notificationOptOut: world.optOuts.get(device) ?? 0 } }
  },
  'GET services/ipData/location.php': () => ({
    body: { location: { latitude: 53.96, longitude: -1.08, accuracy: 1000 } },
  }),
}
