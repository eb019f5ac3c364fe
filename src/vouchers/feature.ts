import type { Feature } from '../core/feature.ts'
import { cardList } from './cardList.ts'
import { couponList } from './couponList.ts'
import { publishNames } from './names.ts'
import './vouchers.css'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    coupon: {
      bar: (tab) => couponList.open(tab.label, { isMainTab: true, tabData: tab }),
      list: (tab, isSideMenu) => couponList.open(tab.label, { isSideMenu, show: true, tabData: tab }),
    },
    loyaltyCard: {
      bar: (tab) => cardList.open(tab.label, { isMainTab: true, tabData: tab }),
      list: (tab, isSideMenu) => cardList.open(tab.label, { isSideMenu, show: true, tabData: tab }),
    },
  },
}
