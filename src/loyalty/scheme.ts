import type { Tab } from '../core/types.ts'
import { Store, type List, type Panel } from '../screen/index.ts'
import type { LoyaltyTotals } from './amounts.ts'
import { Earning } from './earning.ts'
import { loyaltyStore, type LoyaltyOffer } from './loyaltyStore.ts'
import { offerList, openOffer } from './offers.ts'
import { pageParts, type PageOptions } from './pageParts.ts'
import { openRedeemForm, type OfferInfo } from './redeemForm.ts'
import { tabUpdate } from './tabUpdate.ts'
import { UserPoints } from './userPoints.ts'

/**
 * What each loyalty tab has of its own. A patch may put classes of its own in their place, so their methods have the names
 * that patches know.
 */
export const schemeParts = { Earning, UserPoints }

/** What all pages of one loyalty tab share, for the whole run of the app. */
export class LoyaltyScheme {
  readonly title: string
  readonly isMain: boolean
  /** The rows of each list of the tab. */
  readonly offers: Store<LoyaltyOffer>
  private readonly tab: Tab
  private readonly earning: Earning
  private readonly userPoints: UserPoints
  private rootList: List<LoyaltyOffer> | undefined
  /** The card on the bar, and the page that was opened last. */
  private card: Panel | undefined
  private rootPanel: Panel | undefined

  constructor(title: string, isMain: boolean, { tab }: { tab: Tab }) {
    this.title = title
    this.isMain = isMain
    this.tab = tab
    this.offers = new Store(loyaltyStore.offers(this.tab.tab_id) ?? [])
    this.earning = new schemeParts.Earning(this.tab, this.offers, isMain, this)
    this.userPoints = new schemeParts.UserPoints(this.tab)
  }

  getTab(): Tab {
    return this.tab
  }

  getUserPoints(): UserPoints {
    return this.userPoints
  }

  getEarning(): Earning {
    return this.earning
  }

  getPage(): Panel | undefined {
    return this.rootPanel
  }

  setPage(panel: Panel): void {
    this.rootPanel = panel
  }

  setCard(card: Panel): void {
    this.card = card
  }

  getOfferList(): List<LoyaltyOffer> | undefined {
    return this.rootList
  }

  /** Whether the card on the bar offers to redeem and award without an offer. */
  allowCustomRedeem(): boolean {
    return this.tab.cr !== 'false'
  }

  createOfferList(): List<LoyaltyOffer> {
    this.rootList = offerList(this)
    return this.rootList
  }

  /** Opens the page of an offer, with a way to redeem it when the totals cover its price. */
  openOffer(offer: LoyaltyOffer, totals: LoyaltyTotals): Panel {
    return openOffer(this, offer, totals)
  }

  /** Opens the form with which staff redeem an offer or, without one, redeem and award points. */
  openRedeemForm(offerInfo?: OfferInfo): Panel {
    return openRedeemForm(this, offerInfo)
  }

  checkIn(): void {
    this.earning.checkIn()
  }

  scan(): void {
    this.earning.scan()
  }

  /** Fetches the tab's data, and shows them. */
  update(): Promise<void> {
    return tabUpdate.update(this.isMain, this.tab, this.offers, this)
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
      const head = pageParts.pointsHead(page)
      if (head) pageParts.showPoints(head, totals)
    }
  }

  /** Shows that a check-in is finding out where the phone is. */
  markCheckIn(isBusy: boolean): void {
    for (const page of this.pages()) {
      pageParts.checkInButton(page)?.el.setAttribute('aria-busy', String(isBusy))
    }
  }
}
