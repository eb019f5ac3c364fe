import type { Tab } from '../core/types.ts'
import type { LoyaltyTotals } from './amounts.ts'
import { loyaltyStore } from './loyaltyStore.ts'
import { wording } from './wording.ts'

/** The totals of one loyalty tab's user. */
export class UserPoints {
  private readonly tab: Tab

  constructor(tab: Tab) {
    this.tab = tab
  }

  /** The totals, or their wording: the tab's invitation while there are none. */
  read(isWorded: true, prefix?: string, suffix?: string): string
  read(isWorded?: false): LoyaltyTotals
  read(isWorded = false, prefix?: string, suffix?: string): LoyaltyTotals | string {
    const { tab_id } = this.tab
    const totals = loyaltyStore.totals(tab_id)
    if (!isWorded) return totals
    const invitation = loyaltyStore.message(tab_id, 'loyalty') ?? undefined
    return wording.amounts(totals, prefix, suffix, invitation)
  }

  /** Takes what was redeemed without a connection from the stored totals. */
  take(
    amounts: LoyaltyTotals,
    onSuccess?: (totals: LoyaltyTotals) => void,
    onRefusal?: (reason: string) => void,
  ): void {
    let totals: LoyaltyTotals
    try {
      totals = loyaltyStore.takeFromTotals(this.tab.tab_id, amounts)
    } catch (error) {
      onRefusal?.((error as Error).message)
      return
    }
    onSuccess?.(totals)
  }
}
