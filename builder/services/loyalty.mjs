import { areaJson } from '../areas.mjs'

/** `loyalty`: the totals of each phone in each tab, and what it has redeemed, by "tab device". */
export const remember = () => ({ loyalty: new Map() })

/** What a scanned code is worth. The ones for a whole table need the staff's code, too. */
const codes = {
  'wrenfold:cup': { points: 20 },
  'wrenfold:table': { points: 60, isForStaff: true },
}

export const endpoints = {
  'GET services/loyaltyData.php': async ({ query, world, address }) => {
    const tab = await areaJson('loyalty', 'loyalty.json', address)
    const card = cardOf(query, world)
    for (const redemption of JSON.parse(query.offlineredeem ?? '[]')) spend(card, redemption)
    if ('mode' in query) return { body: query.mode === 'award' ? award(card, query) : redeem(card, query) }
    if ('social_share' in query) return { body: earn(card, { points: 5, social_shares: 1 }) }
    if ('qrdata' in query) return { body: scan(card, query, tab) }
    if ('longitude' in query) return { body: earn(card, { points: 10, checkins: 1 }) }
    return { body: { ...tab, user: card.totals } }
  },
}

function cardOf({ tab, devicetoken }, { loyalty }) {
  const key = `${tab} ${devicetoken}`
  if (!loyalty.has(key)) {
    const totals = { points: 160, checkins: 0, qrscans: 0, social_shares: 0 }
    loyalty.set(key, { totals, redeemed: [] })
  }
  return loyalty.get(key)
}

function earn({ totals }, amounts) {
  for (const [kind, amount] of Object.entries(amounts)) totals[kind] += amount
  return totals
}

function scan(card, { qrdata, redeem_code: code }, tab) {
  const worth = Object.hasOwn(codes, qrdata) && codes[qrdata]
  if (!worth) return { error: 'This code is not one of ours.' }
  if (worth.isForStaff && !code) return { error: 'Redeem code is required' }
  if (worth.isForStaff && code !== tab.redeem_pass) return { error: 'That code is not right.' }
  return earn(card, { points: worth.points, qrscans: 1 })
}

function redeem(card, query) {
  if (Number(query.points) > card.totals.points) return { error: 'Not enough points' }
  spend(card, query)
  return { success: true }
}

function award(card, { points }) {
  const added = { points: parseInt(points), checkins: 0, qrscans: 0, social_shares: 0 }
  earn(card, added)
  return added
}

function spend(card, { offer = '', points }) {
  card.totals.points -= parseInt(points)
  card.redeemed.push({ offer, points: parseInt(points) })
}
