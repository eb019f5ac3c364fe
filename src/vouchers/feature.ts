import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { cardList } from './cardList.ts'
import { cardScreen } from './cardScreen.ts'
import { couponList } from './couponList.ts'
import { couponScreen } from './couponScreen.ts'
import './vouchers.css'

export const feature: Feature = {
  publish() {
    for (const record of [couponList, couponScreen, cardList, cardScreen]) publish(record)
  },
  tabTypes: {
    coupon: {
      bar: (tab) => couponList.createCouponsWidget(tab.label, { isMainTab: true, tabData: tab }),
      list: (tab, isSideMenu) =>
        couponList.createCouponsWidget(tab.label, { isSideMenu, show: true, tabData: tab }),
    },
    loyaltyCard: {
      bar: (tab) => cardList.createLoyaltyCardsWidget(tab.label, { isMainTab: true, tabData: tab }),
      list: (tab, isSideMenu) =>
        cardList.createLoyaltyCardsWidget(tab.label, { isSideMenu, show: true, tabData: tab }),
    },
  },
}
