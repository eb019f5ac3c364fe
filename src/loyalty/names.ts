import { publish } from '../core/publish.ts'
import { loyaltyHelpers } from './helpers.ts'
import { HtmlHelper } from './htmlHelper.ts'
import { loyaltyData } from './loyaltyData.ts'
import { LOYALTY_REPOSITORY } from './loyaltyStore.ts'
import { loyaltyTab } from './loyaltyTab.ts'
import { SecurityHelper } from './redeemChecks.ts'
import { SocialShareHelper } from './shareHelper.ts'
import { tabUpdate } from './tabUpdate.ts'
import { FormatHelper } from './wording.ts'

/** What patches and older code find of loyalty tabs on the page. */
export function publishNames(): void {
  publish({ LOYALTY_REPOSITORY, FormatHelper, HtmlHelper, SecurityHelper, SocialShareHelper })
  for (const record of [loyaltyData, loyaltyHelpers, loyaltyTab, tabUpdate]) publish(record)
}
