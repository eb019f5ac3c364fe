import { local } from '../core/local.ts'
import { storedJson } from '../core/storedJson.ts'

/** What a user has collected, or what an offer costs; whole numbers or their texts. */
export interface LoyaltyTotals {
  points?: unknown
  checkins?: unknown
  qrscans?: unknown
}

export interface LoyaltyOffer extends LoyaltyTotals {
  name?: string
  /** The user's totals cover the price. */
  canBeReemed?: boolean
}

/** The last reply for a loyalty tab, as it came. */
export interface LoyaltyInfo {
  offers?: LoyaltyOffer[]
  user?: LoyaltyTotals
  messages?: unknown
  /** Redemptions that the server doesn't know of yet, oldest first. */
  offlineReedenPoints?: unknown[]
  [key: string]: unknown
}

interface LoyaltyTabRecord {
  loyalty_tab_id: string | number
  loyalty_tab_info: LoyaltyInfo
}

/** The loyalty tabs' data on the device. Each change reads and writes the whole list. */
export const LOYALTY_REPOSITORY = {
  SaveGlobal(records: LoyaltyTabRecord[]): void {
    local.keep('loyalty', JSON.stringify(records))
  },

  GetAllGlobal(): LoyaltyTabRecord[] {
    const records = storedJson('loyalty')
    if (Array.isArray(records)) return records as LoyaltyTabRecord[]
    LOYALTY_REPOSITORY.SaveGlobal([])
    return []
  },

  SaveLoyaltyTab(tabId: string, info: LoyaltyInfo): void {
    const records = LOYALTY_REPOSITORY.GetAllGlobal()
    const record = find(records, tabId)
    if (record) record.loyalty_tab_info = info
    else records.push({ loyalty_tab_id: tabId, loyalty_tab_info: info })
    LOYALTY_REPOSITORY.SaveGlobal(records)
  },

  /** The redemptions that wait to be sent; null when there are none. */
  LoadPointsForOflline(tabId: string): unknown[] | null {
    const waiting = find(LOYALTY_REPOSITORY.GetAllGlobal(), tabId)?.loyalty_tab_info.offlineReedenPoints
    return waiting?.length ? waiting : null
  },

  /** Forgets the redemptions of a tab; false when there were none. */
  RemovePointsForOflline(tabId: string): boolean {
    const records = LOYALTY_REPOSITORY.GetAllGlobal()
    const info = find(records, tabId)?.loyalty_tab_info
    if (!info?.offlineReedenPoints?.length) return false
    info.offlineReedenPoints = []
    LOYALTY_REPOSITORY.SaveGlobal(records)
    return true
  },
}

function find(records: LoyaltyTabRecord[], tabId: string): LoyaltyTabRecord | undefined {
  return records.find((record) => String(record.loyalty_tab_id) === String(tabId))
}
