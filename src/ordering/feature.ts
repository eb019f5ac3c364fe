import type { Feature } from '../core/feature.ts'
import { state } from '../core/state.ts'
import { cartLines } from './cart/cartLines.ts'
import { allComponents, List } from '../screen/index.ts'
import { defaultLocation } from './defaultLocation.ts'
import { menuData } from './menuData.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  prefetch() {
    void menuData.getJsonMenuInfo()
    void menuData.getJsonLoyaltyInfo()
  },
  missing() {
    if (!state.menu_is_in_app || (state.json_MenuInfo && state.json_LoyaltyInfo)) return undefined
    return 'loading menu'
  },
  restore() {
    if (!state.menu_is_in_app) return
    defaultLocation.checkDefaultLocation()
    if (state.app.appearance?.navigation_type === 'tabbar') addListEnds()
    cartLines.restoreCart()
  },
}

/** Makes room below the last row of each list on the bar. */
function addListEnds(): void {
  for (const list of allComponents()) {
    if (list instanceof List && list.el.isConnected) list.setEndSpace(50)
  }
}
