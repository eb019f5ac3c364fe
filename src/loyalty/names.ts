import { publish } from '../core/publish.ts'
import { loyaltyData } from './loyaltyData.ts'
import { HtmlHelper } from './htmlHelper.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'
import { SecurityHelper } from './redeemChecks.ts'
import { FormatHelper } from './wording.ts'

export function publishNames(): void {
  publish({ LOYALTY_REPOSITORY, FormatHelper, HtmlHelper, SecurityHelper })
  publish(loyaltyData)
}
