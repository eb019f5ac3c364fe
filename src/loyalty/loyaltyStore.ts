import { local } from '../core/local.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { storedJson } from '../core/storedJson.ts'
import { Turns } from '../core/turns.ts'
import { version } from '../core/version.ts'
import { without } from '../core/without.ts'
import { kinds, minus, wholeNumber, type LoyaltyTotals } from './amounts.ts'

export interface LoyaltyOffer extends LoyaltyTotals {
  offer_id?: string | number
  name?: string
  /** The address of a picture. */
  icon?: string
  description?: string
  expiry?: string
  /** The user's totals cover the price. */
  canBeReemed?: boolean
}

/** A redemption that the server doesn't know of yet. */
export interface OfflineRedemption extends LoyaltyTotals {
  /** The name of the offer; empty for points that were redeemed without one. */
  offer: string
  /**
   * Stays on the phone: the points that the server had before it was sent, as `worth` counts. Fewer, and it has arrived without
   * a word. Null when it could not be asked; older versions have noted nothing.
   */
  before?: number | null | undefined
}

/** The owner's texts: in place of a summary, above the redeem form, for shares, and the link that goes with those. */
type LoyaltyMessage = 'loyalty' | 'admin' | 'share_checkin' | 'share_qr' | 'url'

/** The last reply for a loyalty tab, as it came. */
export interface LoyaltyInfo {
  offers?: LoyaltyOffer[]
  user?: LoyaltyTotals | null
  messages?: Partial<Record<LoyaltyMessage, string>> | null
  usesCheckin?: unknown
  usesQR?: unknown
  /** The code by which staff confirm a redemption. */
  redeem_pass?: string
  /** Oldest first. */
  offlineReedenPoints?: OfflineRedemption[]
  [key: string]: unknown
}

interface LoyaltyTabRecord {
  loyalty_tab_id: string | number
  loyalty_tab_info: LoyaltyInfo
}

/** What a redemption has to meet. */
export interface RedeemConditions {
  password?: string | undefined
  userPoints?: LoyaltyTotals | undefined
  offerPointPrice: LoyaltyOffer | null
  redeem_mode?: 'redeem' | 'award'
}

type TabId = string | number

const turns = new Map<string, Turns>()

/** The order of what is known of a tab's totals. */
export function turnsOf(tabId: TabId): Turns {
  const known = turns.get(String(tabId)) ?? new Turns()
  turns.set(String(tabId), known)
  return known
}

/** The message for each total that doesn't suffice. */
const refusals = {
  points: "You don't have enough Points",
  checkins: "You don't have enough Check-Ins",
  qrscans: "You don't have enough QR scans",
  social_shares: "You don't have enough Social Shares",
}

/** The loyalty tabs' data on the device. Each change reads and writes the whole list. */
export const loyaltyStore = {
  saveAll(records: LoyaltyTabRecord[]): void {
    local.keep('loyalty', JSON.stringify(records))
  },

  all(): LoyaltyTabRecord[] {
    const records = storedJson('loyalty')
    if (Array.isArray(records)) return records as LoyaltyTabRecord[]
    loyaltyStore.saveAll([])
    return []
  },

  saveTab(tabId: TabId, info: LoyaltyInfo): void {
    const records = loyaltyStore.all()
    const record = find(records, tabId)
    if (record) record.loyalty_tab_info = info
    else records.push({ loyalty_tab_id: tabId, loyalty_tab_info: info })
    loyaltyStore.saveAll(records)
  },

  tab(tabId: TabId): LoyaltyTabRecord | null {
    return find(loyaltyStore.all(), tabId) ?? null
  },

  totals(tabId: TabId): LoyaltyTotals {
    return infoOf(tabId)?.user ?? { points: 0, checkins: 0, qrscans: 0, social_shares: 0 }
  },

  setTotals(tabId: TabId, totals: LoyaltyTotals): void {
    const records = loyaltyStore.all()
    const info = find(records, tabId)?.loyalty_tab_info
    if (!info) return
    info.user = totals
    turnsOf(tabId).changed()
    loyaltyStore.saveAll(records)
  },

  /** Takes amounts from the stored totals and gives the new ones. Throws, with the reason, when they don't suffice. */
  takeFromTotals(tabId: TabId, amounts: LoyaltyTotals): LoyaltyTotals {
    const records = loyaltyStore.all()
    const info = find(records, tabId)?.loyalty_tab_info
    if (!info?.user) throw new Error('You don`t have enough Points')
    const totals = minus(info.user, amounts)
    const missing = kinds.find((kind) => wholeNumber(amounts[kind]) > 0 && totals[kind] < 0)
    if (missing) throw new Error(refusals[missing])
    info.user = totals
    turnsOf(tabId).changed()
    loyaltyStore.saveAll(records)
    return totals
  },

  offers(tabId: TabId): LoyaltyOffer[] | null | undefined {
    const info = infoOf(tabId)
    return info ? info.offers : null
  },

  /** Until the first reply says otherwise, a tab offers check-ins and scans. */
  canCheckIn(tabId: TabId): boolean {
    const info = infoOf(tabId)
    return !info || info.usesCheckin === '1'
  },

  canScan(tabId: TabId): boolean {
    if (isWithoutCamera()) return false
    const info = infoOf(tabId)
    return !info || info.usesQR === '1'
  },

  message(tabId: TabId, kind: LoyaltyMessage): string | null {
    return infoOf(tabId)?.messages?.[kind] ?? null
  },

  /** Of several offers with that name the one with the id counts, else the first. */
  conditions(tabId: TabId, offerName?: string, offerId?: LoyaltyOffer['offer_id']): RedeemConditions | null {
    const info = infoOf(tabId)
    if (!info) return null
    const named = info.offers?.filter(({ name }) => offerName && name === offerName)
    const offer = named?.find(({ offer_id }) => offer_id === offerId) ?? named?.[0]
    return { password: info.redeem_pass, userPoints: info.user ?? undefined, offerPointPrice: offer ?? null }
  },

  /** Keeps a redemption until it can be sent. False when it could not be stored: then it must not be granted. */
  keepRedemption(tabId: TabId, redemption: OfflineRedemption): boolean {
    const records = loyaltyStore.all()
    const info = find(records, tabId)?.loyalty_tab_info
    if (!info) return false
    info.offlineReedenPoints = [...(info.offlineReedenPoints ?? []), redemption]
    try {
      local.setItem('loyalty', JSON.stringify(records))
      return true
    } catch (error) {
      console.warn('A redemption could not be stored', error)
      return false
    }
  },

  /** The redemptions that wait to be sent; null when there are none. */
  waitingRedemptions(tabId: TabId): OfflineRedemption[] | null {
    const waiting = infoOf(tabId)?.offlineReedenPoints
    return waiting?.length ? waiting : null
  },

  /** Forgets the redemptions of a tab, or only these; false when there were none. */
  forgetRedemptions(tabId: TabId, taken?: OfflineRedemption[]): boolean {
    const waiting = loyaltyStore.waitingRedemptions(tabId)
    if (waiting) loyaltyStore.setWaiting(tabId, taken ? without(waiting, taken) : [])
    return waiting !== null
  },

  setWaiting(tabId: TabId, waiting: OfflineRedemption[]): void {
    const records = loyaltyStore.all()
    const info = find(records, tabId)?.loyalty_tab_info
    if (info) info.offlineReedenPoints = waiting
    loyaltyStore.saveAll(records)
  },
}

function infoOf(tabId: TabId): LoyaltyInfo | undefined {
  return find(loyaltyStore.all(), tabId)?.loyalty_tab_info
}

function find(records: LoyaltyTabRecord[], tabId: TabId): LoyaltyTabRecord | undefined {
  return records.find((record) => String(record.loyalty_tab_id) === String(tabId))
}

/** Web apps on the home screen of iOS 11.0 to 11.2 get no pictures from the camera. */
function isWithoutCamera(): boolean {
  if (platformInfo.isNative() || !platformInfo.isDeviceOs(platformInfo.IOS)) return false
  const system = platformInfo.isWebappInstalled() && platformInfo.getDeviceOsVersion(platformInfo.IOS)
  return Boolean(system && version.withinVersions('11.0.0', '11.2.99', system))
}
