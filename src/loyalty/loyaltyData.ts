import { request, type Reply } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { FormatHelper } from './formatHelper.ts'
import { LOYALTY_REPOSITORY, type LoyaltyInfo } from './loyaltyStore.ts'

type EndHandler = (offers: unknown, user: unknown, messages: unknown) => void

export const loyaltyData = {
  /** Asks for a tab's offers and the user's totals, and hands in what was redeemed without a connection. */
  async getJsonLoyaltyData(
    { tab_id }: Pick<Tab, 'tab_id' | 'name'>,
    onStart?: () => void,
    onEnd?: EndHandler,
  ): Promise<void> {
    const waiting = LOYALTY_REPOSITORY.LoadPointsForOflline(tab_id)
    const query = {
      appcode: settings.appcode,
      tab: tab_id,
      icon_hires: 'true',
      devicetoken: state.device_uuid,
      offlineredeem: waiting ? JSON.stringify(waiting) : undefined,
    }
    onStart?.()
    const reply = await request(`${settings.serviceURL}loyaltyData.php`, { query, fresh: true })
    const info = keep(tab_id, reply)
    // A failed request counts, too: the tab shows what it had.
    const status = state.jsonLoyaltyLoadStatus[tab_id]
    if (status) status.isLoaded = true
    onEnd?.(info?.offers ?? null, info?.user ?? null, info?.messages ?? null)
  },
}

function keep(tabId: string, reply: Reply): LoyaltyInfo | undefined {
  if (reply.ended !== 'answer') return undefined
  try {
    const info = JSON.parse(reply.text) as LoyaltyInfo
    for (const offer of info.offers ?? []) {
      offer.canBeReemed = FormatHelper.GetMarkRemeed(offer, info.user ?? {})
    }
    LOYALTY_REPOSITORY.SaveLoyaltyTab(tabId, info)
    LOYALTY_REPOSITORY.RemovePointsForOflline(tabId)
    return info
  } catch (error) {
    console.warn('The loyalty data could not be read', error)
    return undefined
  }
}
