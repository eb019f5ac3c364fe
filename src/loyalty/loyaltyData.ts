import { isRecord, recordsIn } from '../core/isRecord.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { loyaltyStore, turnsOf, type LoyaltyInfo } from './loyaltyStore.ts'
import { redeemChecks } from './redeemChecks.ts'
import { askWithRedemptions, baseQuery } from './service.ts'

type EndHandler = (
  offers: LoyaltyInfo['offers'] | null,
  user: LoyaltyInfo['user'] | null,
  messages: LoyaltyInfo['messages'] | null,
) => void

export const loyaltyData = {
  /** Asks for a tab's offers and the user's totals, and hands in what was redeemed without a connection. */
  async load({ tab_id }: Pick<Tab, 'tab_id'>, onStart?: () => void, onEnd?: EndHandler): Promise<void> {
    onStart?.()
    const turns = turnsOf(tab_id)
    let asked = 0
    // It may have to wait until another request is through.
    const query = (offlineredeem: string | undefined) => {
      asked = turns.ask()
      return { ...baseQuery(tab_id), offlineredeem }
    }
    let info = readInfo(await askWithRedemptions(tab_id, query))
    if (info && turns.isNews(asked)) keep(tab_id, info)
    // What has been redeemed since is not in an old answer.
    else if (info) info = loyaltyStore.tab(tab_id)?.loyalty_tab_info
    // A failed request counts, too: the tab shows what it had.
    const status = state.jsonLoyaltyLoadStatus[tab_id]
    if (status) status.isLoaded = true
    // The owner may have taken the last offer away.
    const offers = info ? (info.offers ?? []) : null
    onEnd?.(offers, info?.user ?? null, info?.messages ?? null)
  },
}

/** A refusal must not take the place of good data. */
function readInfo(json: unknown): LoyaltyInfo | undefined {
  if (isRecord(json) && !json.error) {
    return { ...json, offers: json.offers ? recordsIn(json.offers) : undefined }
  }
  console.warn('The loyalty data could not be had')
  return undefined
}

/** Stores a reply. Its totals may have what still waits here, or not: until that is found out, the phone's own hold. */
function keep(tabId: string, info: LoyaltyInfo): void {
  const { offlineReedenPoints, user } = loyaltyStore.tab(tabId)?.loyalty_tab_info ?? {}
  if (offlineReedenPoints?.length) Object.assign(info, { offlineReedenPoints, user })
  for (const offer of info.offers ?? []) {
    offer.canBeReemed = redeemChecks.isCovered(offer, info.user ?? {})
  }
  loyaltyStore.saveTab(tabId, info)
}
