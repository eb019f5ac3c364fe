import type { Tab } from '../core/types.ts'
import type { Store } from '../screen/index.ts'
import type { LoyaltyFacade } from './facade.ts'
import { HtmlHelper, type PageOptions } from './htmlHelper.ts'
import { loyaltyData } from './loyaltyData.ts'
import { LOYALTY_REPOSITORY, type LoyaltyOffer } from './loyaltyStore.ts'

export const tabUpdate = {
  /** Asks for a tab's data, and shows them on its pages. Without a reply these stay as they are. */
  async updateLoyalty(
    _isMain: boolean,
    tab: Tab,
    offers: Store<LoyaltyOffer>,
    facade: LoyaltyFacade,
  ): Promise<void> {
    await loyaltyData.getJsonLoyaltyData(tab, undefined, (fresh, totals) => {
      if (fresh) {
        offers.load(fresh)
        for (const page of facade.pages()) showWaysToEarn(page, tab)
      }
      if (totals) facade.showPoints(totals)
    })
  },
}

function showWaysToEarn(page: PageOptions, { tab_id }: Tab): void {
  const canCheckIn = LOYALTY_REPOSITORY.CanUseChackin(tab_id)
  const canScan = LOYALTY_REPOSITORY.CanUseQR(tab_id)
  HtmlHelper.GetDockedButtonsHeader(page)?.setHidden(!canCheckIn && !canScan)
  HtmlHelper.GetDockedButtonsBox(page)?.setHidden(!canCheckIn && !canScan)
  HtmlHelper.GetCheckInDockedButton(page)?.setHidden(!canCheckIn)
  HtmlHelper.GetQRScanDockedButton(page)?.setHidden(!canScan)
}
