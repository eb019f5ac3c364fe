import type { Feature } from '../core/feature.ts'
import { isRecord } from '../core/isRecord.ts'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { storedJson } from '../core/storedJson.ts'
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
    restoreCart()
  },
}

/** Makes room below the last row of each list on the bar. */
function addListEnds(): void {
  for (const list of allComponents()) {
    if (list instanceof List && list.el.isConnected) list.setEndSpace(50)
  }
}

function restoreCart(): void {
  const lines = storedJson('takeaway_OrderCreated')
  if (!Array.isArray(lines)) return
  for (const line of lines) {
    if (!isRecord(line) || !line.id) continue
    const id = line.id as string
    calls.addToCart?.(id, true, line)
    calls.markAddedItem?.(id)
  }
}
