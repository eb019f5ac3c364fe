import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { menuData } from './menuData.ts'
import { loyaltyCredit } from './orders/credit.ts'
import { openingTimes } from './times/openingTimes.ts'

/** What the start of an app with a menu waits for, and what it hands in before the screens are there. */
export const feature: Feature = {
  prefetch(tabs) {
    if (!tabs.some(({ name }) => name === 'menu')) return undefined
    return Promise.all([menuData.getJsonMenuInfo(), menuData.getJsonLoyaltyInfo()])
  },
  missing() {
    if (!state.menu_is_in_app || (state.json_MenuInfo && menuData.json_LoyaltyInfo)) return undefined
    return 'loading menu'
  },
  calls: {
    setOpeningTimes(details, holiday) {
      openingTimes.setOpeningTimes(details)
      openingTimes.setOpeningTimesHoliday(holiday)
    },
    account_setLoyalty: (balance) => loyaltyCredit.account_setLoyalty(balance),
    account_getLoyalty: () => loyaltyCredit.account_getLoyalty(),
  },
}
