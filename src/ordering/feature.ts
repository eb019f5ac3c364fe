import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { allComponents, List } from '../screen/index.ts'
import { showBadge } from '../shell/mainPanel.ts'
import { showMore } from '../shell/showMore.ts'
import { cart } from './cart/cart.ts'
import { cartLines } from './cart/cartLines.ts'
import { cartScreen } from './cart/cartScreen.ts'
import { pricing } from './cart/pricing.ts'
import { deliveryArea } from './checkout/deliveryArea.ts'
import { paymentRoutes } from './checkout/paymentRoutes.ts'
import { thankYou } from './checkout/thankYou.ts'
import { defaultLocation } from './defaultLocation.ts'
import { menuTab } from './menu/feature.ts'
import { publishNames } from './names.ts'
import { followSpentCredit, loyaltyCredit } from './orders/credit.ts'
import { orderHistory } from './orders/history.ts'
import { internalMode } from './staff/internalMode.ts'
import { orderingTimes } from './times/orderingTimes.ts'

export const feature: Feature = {
  publish() {
    publishNames()
    cart.restore()
    cart.events.on('change', tellOthers)
  },
  tabTypes: {
    menu: menuTab,
    cart: {
      bar: (tab) => cartScreen.createCartPanel(tab.name, tab.label, tab),
      list: (tab) =>
        showMore(cartScreen.createCartPanel(tab.name, tab.label, tab), { tab, variable: 'cart_panel' }),
    },
  },
  restore() {
    if (state.menu_is_in_app) {
      defaultLocation.checkDefaultLocation()
      if (state.app.appearance?.navigation_type === 'tabbar') addListEnds()
      cartLines.restoreCart()
      cartLines.followOtherWindows()
      followSpentCredit()
    }
    internalMode.lockIfInternal()
  },
  onUserChange({ hasLeft }) {
    deliveryArea.forget()
    if (hasLeft) orderingTimes.picker?.hide()
  },
  calls: {
    redeem: () => loyaltyCredit.redeem(),
    loadOrder: (order) => orderHistory.loadOrder(order),
    forgetDeliveryArea: () => deliveryArea.forget(),
    updateShippingCost: () => cart.changed(),
    cart_pay_complete: (paid) => paymentRoutes.cart_pay_complete(undefined, paid, true),
    setCart_payment_type: (ref) => void (cart.paymentType = ref),
    getTotaltoPay: (orderType) => pricing.getTotaltoPay(orderType),
    showThankPanel: (icon, message) => thankYou.showThankPanel(icon, message),
  },
}

/** Keeps up to date what the rest of the app shows and reads of the cart. */
function tellOthers(): void {
  state.total_price = pricing.itemsValue()
  state.appliedOffer = pricing.appliedOffer()?.ref ?? false
  showBadge('cart', Number(cartLines.numberOfOrderedItems()))
}

/** Makes room below the last row of each list on the bar. */
function addListEnds(): void {
  for (const list of allComponents()) {
    if (list instanceof List && list.el.isConnected) list.setEndSpace(50)
  }
}
