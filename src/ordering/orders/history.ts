import { local } from '../../core/local.ts'
import { storedJson } from '../../core/storedJson.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { toast } from '../../ui/toast.ts'
import { whileMasked } from '../../ui/whileMasked.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { chosenLocation } from '../menu/chosenLocation.ts'
import { menuItems } from '../menu/menuItems.ts'
import { menuData } from '../menuData.ts'
import { isServedAt, type CartItem } from '../types.ts'
import { reorderedLine } from './reorderedLine.ts'

/** An order as the server gives it back. */
export interface PastOrder {
  items?: Partial<CartItem>[] | null
  note?: string | null
}

const storeKey = 'prev_orders'
const mostOrders = 21
/** How many missing dishes an alert names. */
const mostNames = 3

/** The orders that were placed on this device, and how a past order is ordered again. */
export const orderHistory = {
  /** Keeps the cart, or what was ordered of it, as one of the past orders. */
  saveOrderInLocal(items: readonly CartItem[] = cart.lines): void {
    const stored = storedJson(storeKey)
    const orders = Array.isArray(stored) ? stored : []
    const entry = { date: new Date().toDateString(), items, note: cart.note }
    local.keep(storeKey, JSON.stringify([...orders.slice(1 - mostOrders), entry]))
  },

  /** Puts the dishes of a past order into the cart, at the prices of today. What has left the menu is named. */
  async loadOrder({ items, note }: PastOrder): Promise<void> {
    await whileMasked(menuData.getJsonMenuInfo())
    if (!items) return
    const ordered = items.filter(({ id }) => id !== 'shipping')
    const found = ordered.map((item) => availableLine(item))
    // The order may have been for another location.
    const location = chosenLocation.servingAll(found.filter((line) => line !== undefined))
    const lines = found.map((line) => (line && isServedAt(line, location?.location_id) ? line : undefined))
    const available = lines.filter((line) => line !== undefined)
    if (available.length === 0) {
      alerts.alert(
        'Warning',
        'The items in this order are no longer available with the options selected. Please check menu for replacement.',
      )
      return
    }
    cart.note = (note ?? '').replace(/TABLE SERVICE: .*/, '').trim()
    local.keep('takeaway_OrderNote', cart.note)
    cartLines.replaceLines(available)
    chosenLocation.take(location)
    const missing = ordered.filter((_, at) => !lines[at]).map(({ name = '' }) => name)
    if (missing.length > 0) orderHistory.missingItemsAlert(missing)
    else toast.af_notify({ text: localiseText.getText('tab-menu|text|added to order', { case: 'title' }) })
  },

  missingItemsAlert(names: readonly string[]): void {
    const count = names.length
    if (count === 0) return
    const isOne = count === 1
    const intro = isOne ? 'This item is' : count > mostNames ? 'These items include' : 'These items are'
    const list = names
      .slice(0, mostNames)
      .map((name) => ` - ${name}`)
      .join('<br>')
    alerts.alert(
      'Warning',
      `${count} ${isOne ? 'Item is' : 'Items are'} no longer available with the options selected.<br><br>` +
        `${intro}:<br>${list}<br><br>Please check menu for replacement.`,
    )
  },
}

/** A line for the cart; undefined when the menu doesn't have that dish any more, or not with these options. */
function availableLine(item: Partial<CartItem>): CartItem | undefined {
  const line = menuData.getItemJSONById(item.id ?? '', item) as CartItem | undefined
  if (!line || !menuItems.hasPrice(line)) return undefined
  // What was free may have a price today.
  if (item.ordered_price == null && Number(line.price)) return line
  return reorderedLine.updateOptionsAndPrice(line) || undefined
}
