import type { Feature, TabType } from '../core/feature.ts'
import type { Tab } from '../core/types.ts'
import type { PanelConfig } from '../screen/index.ts'
import { showMore } from '../shell/showMore.ts'
import { basket } from './basket.ts'
import { basketScreen } from './basketScreen.ts'
import { brands } from './brands.ts'
import { aboutButton } from './catalogueTab.ts'
import { checkout } from './checkout.ts'
import { departments } from './departments.ts'
import { publishNames } from './names.ts'
import { offers } from './offers.ts'
import { search } from './search.ts'
import './shop.css'

type Build = (type: string, title: string, more: 0 | 1, tab: Tab) => PanelConfig

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    shopDepts: tabType((...tab) => departments.createDepartmentsPanel(...tab), aboutButton),
    shopBrands: tabType((...tab) => brands.createBrandsPanel(...tab), aboutButton),
    shopOffers: tabType((...tab) => offers.createOfferPanel(...tab), aboutButton),
    shopSearch: tabType((...tab) => search.createSearchPanel(...tab), aboutButton),
    shopBasket: tabType(
      (...tab) => basketScreen.createBasketPanel(...tab),
      (tab) => basketScreen.titleButtons(tab),
    ),
  },
  restore: () => basket.updateTotalPrice_Number_Basket(),
  calls: {
    basket_purchaseCompleted: (paid) => checkout.basket_purchaseCompleted(paid && { paid: [...paid] }),
    updateTotalPrice_Number_Basket: () => basket.updateTotalPrice_Number_Basket(),
  },
}

function tabType(build: Build, buttons: NonNullable<TabType['buttons']>): TabType {
  return {
    bar: (tab) => build(tab.name, tab.label, 0, tab),
    list(tab) {
      basket.isEditing = false
      return showMore(build(tab.name, tab.label, 1, tab), { tab })
    },
    buttons,
  }
}
