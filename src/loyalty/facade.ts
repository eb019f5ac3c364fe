import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Store, type List, type Panel } from '../screen/index.ts'
import { dispatch } from '../shell/dispatch.ts'
import type { LoyaltyTotals } from './amounts.ts'
import type { CalcPointsHelper } from './calcPointsHelper.ts'
import type { CommunicateHelper } from './communicateHelper.ts'
import { loyaltyHelpers } from './helpers.ts'
import { HtmlHelper, type PageOptions } from './htmlHelper.ts'
import { LOYALTY_REPOSITORY, type LoyaltyOffer } from './loyaltyStore.ts'
import { offerList, openOffer } from './offers.ts'
import { openRedeemForm, type OfferInfo } from './redeemForm.ts'
import { tabUpdate } from './tabUpdate.ts'
import { FormatHelper } from './wording.ts'

/** What all pages of one loyalty tab share, for the whole run of the app. */
export class LoyaltyFacade {
  readonly title: string
  readonly isMain: boolean
  /** The rows of each list of the tab. */
  readonly offers: Store<LoyaltyOffer>
  private readonly tab: Tab
  private readonly communicateHelper: CommunicateHelper
  private readonly calcPointsHelper: CalcPointsHelper
  private rootList: List<LoyaltyOffer> | undefined
  /** The card on the bar, and the page that was opened last. */
  private card: Panel | undefined
  private rootPanel: Panel | undefined

  /** The given tab stands in for one that the refined list lacks, because its parent is missing. */
  constructor(title: string, isMain: boolean, { tab }: { tab: Tab }) {
    this.title = title
    this.isMain = isMain
    this.tab = dispatch.findTab(state.json_TabInfo?.tabs, 'loyalty', title) ?? tab
    this.offers = new Store(LOYALTY_REPOSITORY.GetOffers(this.tab.tab_id) ?? [])
    this.communicateHelper = new loyaltyHelpers.CommunicateHelper(this.tab, this.offers, isMain, this)
    this.calcPointsHelper = new loyaltyHelpers.CalcPointsHelper(this.tab)
  }

  GetTab(): Tab {
    return this.tab
  }

  GetCalcPointsHelper(): CalcPointsHelper {
    return this.calcPointsHelper
  }

  GetCommunicateHelper(): CommunicateHelper {
    return this.communicateHelper
  }

  GetRootPanel(): Panel | undefined {
    return this.rootPanel
  }

  SetRootPanel(panel: Panel): void {
    this.rootPanel = panel
  }

  SetCard(card: Panel): void {
    this.card = card
  }

  GetRootList(): List<LoyaltyOffer> | undefined {
    return this.rootList
  }

  /** Whether the card on the bar offers to redeem and award without an offer. */
  allowCustomRedeem(): boolean {
    return this.tab.cr !== 'false'
  }

  GetLoyaltyRootList(): List<LoyaltyOffer> {
    this.rootList = offerList(this)
    return this.rootList
  }

  /** Opens the page of an offer, with a way to redeem it when the totals cover its price. */
  GetLoyaltyDetails(offer: LoyaltyOffer, totals: LoyaltyTotals): Panel {
    return openOffer(this, offer, totals)
  }

  /** Opens the form with which staff redeem an offer or, without one, redeem and award points. */
  GetReedemPanel(offerInfo?: OfferInfo): Panel {
    return openRedeemForm(this, offerInfo)
  }

  CheckInHandler(): void {
    this.communicateHelper.CheckInCommunicate()
  }

  ScanQRHandler(): void {
    this.communicateHelper.ScanQRCommunicate()
  }

  /** Fetches the tab's data, and shows them. */
  update(): Promise<void> {
    return tabUpdate.updateLoyalty(this.isMain, this.tab, this.offers, this)
  }

  /** The pages that show the tab at the moment. */
  pages(): PageOptions[] {
    const { card, rootPanel } = this
    return [
      { isMain: true, panel: card },
      { isMain: false, panel: rootPanel },
    ].filter(({ panel }) => panel && !panel.destroyed)
  }

  showPoints(totals: LoyaltyTotals): void {
    for (const page of this.pages()) {
      const head = HtmlHelper.GetPointsDockedPanel(page)
      if (head) FormatHelper.UpdatePointsPanel(head, totals)
    }
  }

  /** Shows that a check-in is finding out where the phone is. */
  markCheckIn(isBusy: boolean): void {
    for (const page of this.pages()) {
      HtmlHelper.GetCheckInDockedButton(page)?.el.setAttribute('aria-busy', String(isBusy))
    }
  }
}
