import type { Tab } from '../core/types.ts'
import type { LoyaltyTotals } from './amounts.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'
import { FormatHelper } from './wording.ts'

/** The totals of one loyalty tab's user. */
export class CalcPointsHelper {
  private readonly tab: Tab

  constructor(tab: Tab) {
    this.tab = tab
  }

  /** The totals, or their wording: the tab's invitation while there are none. */
  GetUserPoints(isWorded: true, prefix?: string, suffix?: string): string
  GetUserPoints(isWorded?: false): LoyaltyTotals
  GetUserPoints(isWorded = false, prefix?: string, suffix?: string): LoyaltyTotals | string {
    const { tab_id } = this.tab
    const totals = LOYALTY_REPOSITORY.GetUserPoints(tab_id)
    if (!isWorded) return totals
    const invitation = LOYALTY_REPOSITORY.GetMessage(tab_id, 'loyalty') ?? undefined
    return FormatHelper.GetForrmatedPoint(totals, prefix, suffix, invitation)
  }

  /** Takes what was redeemed without a connection from the stored totals. */
  RemovePoints(
    amounts: LoyaltyTotals,
    onSuccess?: (totals: LoyaltyTotals) => void,
    onRefusal?: (reason: string) => void,
  ): void {
    let totals: LoyaltyTotals
    try {
      totals = LOYALTY_REPOSITORY.MinusUserPoints(this.tab.tab_id, amounts)
    } catch (error) {
      onRefusal?.((error as Error).message)
      return
    }
    onSuccess?.(totals)
  }
}
