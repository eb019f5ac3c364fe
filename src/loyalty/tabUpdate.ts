import type { Tab } from '../core/types.ts'
import type { Store } from '../screen/index.ts'
import { loyaltyData } from './loyaltyData.ts'
import { loyaltyStore, type LoyaltyOffer } from './loyaltyStore.ts'
import { pageParts, type PageOptions } from './pageParts.ts'
import type { LoyaltyScheme } from './scheme.ts'

export const tabUpdate = {
  /** Asks for a tab's data, and shows them on its pages. Without a reply these stay as they are. */
  async update(
    _isMain: boolean,
    tab: Tab,
    offers: Store<LoyaltyOffer>,
    scheme: LoyaltyScheme,
  ): Promise<void> {
    await loyaltyData.load(tab, undefined, (fresh, totals) => {
      if (fresh) offers.load(fresh)
      // A tab without offers has these, too.
      for (const page of scheme.pages()) showWaysToEarn(page, tab)
      if (totals) scheme.showPoints(totals)
    })
  },
}

function showWaysToEarn(page: PageOptions, { tab_id }: Tab): void {
  const canCheckIn = loyaltyStore.canCheckIn(tab_id)
  const canScan = loyaltyStore.canScan(tab_id)
  pageParts.invitation(page)?.setHidden(!canCheckIn && !canScan)
  pageParts.ways(page)?.setHidden(!canCheckIn && !canScan)
  pageParts.checkInButton(page)?.setHidden(!canCheckIn)
  pageParts.scanButton(page)?.setHidden(!canScan)
}
