import { areaJson } from '../areas.mjs'

/** `vouchers`: what has changed on the coupons and stamp cards of each phone, by "device id". */
export const remember = () => ({ vouchers: new Map() })

/** What staff enter, or show as a QR code. */
const staffCode = '2580'

export const endpoints = {
  'POST services/appCouponData.php': async (request) => {
    const coupons = await vouchersOf('coupons.json', request)
    const { redeem } = request.form
    if (!redeem) return { body: { success: true, coupons } }
    const coupon = coupons.find(({ id }) => String(id) === redeem.id)
    if (!coupon || coupon.redeemed) return refuse('already_redeemed')
    if (coupon.passcode && redeem.pass !== staffCode) return refuse('invalid_passcode')
    return change(coupon, { redeemed: true }, request)
  },

  'POST services/loyaltycardData.php': async (request) => {
    const loyaltyCards = await vouchersOf('cards.json', request)
    const { stamp, redeem } = request.form
    const asked = stamp ?? redeem
    if (!asked) return { body: { success: true, loyaltyCards } }
    const card = loyaltyCards.find(({ id }) => String(id) === asked.cardId)
    if (!card || asked.pass !== staffCode) return refuse('invalid_passcode')
    if (redeem) {
      if (card.stampsEarned < card.stamps) return refuse('stamps_required')
      return change(card, { stampsEarned: 0 }, request)
    }
    const today = new Date().toDateString()
    if (card.interval && card.stamped === today) return refuse('stamps_daily_limit_reached')
    return change(card, { stampsEarned: card.stampsEarned + 1, stamped: today }, request)
  },
}

/** The tab's vouchers as this phone has them. */
async function vouchersOf(file, { form, world, address }) {
  const tabs = await areaJson('vouchers', file, address)
  const vouchers = (Object.hasOwn(tabs, form.tabId) && tabs[form.tabId]) || []
  return vouchers.map((voucher) => ({ ...voucher, ...world.vouchers.get(`${form.uuid} ${voucher.id}`) }))
}

function change({ id }, changes, { form, world }) {
  const key = `${form.uuid} ${id}`
  world.vouchers.set(key, { ...world.vouchers.get(key), ...changes })
  return { body: { success: true } }
}

function refuse(error) {
  return { body: { success: false, error } }
}
