import { local } from '../../core/local.ts'
import { stringTools } from '../../core/tools/string.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { menuData } from '../menuData.ts'
import { orderTime } from '../times/orderTime.ts'
import type { ViewedItem } from '../types.ts'
import { itemOptions } from './itemOptions.ts'

/** The most of the names of groups that an alert shows. */
const longestNames = 80

/** The user has been told, in this run of the app, that the order can only be served later. */
let hasToldOfClosure = false

/** The ways of a dish into the cart. */
export const adding = {
  /** The add button of a row. While the business is closed, the first one tells of it. */
  addItem(id: string | number): void {
    const isClosed = orderTime.takeaway_closureForOrderTime() !== false
    if (!isClosed || hasToldOfClosure) {
      adding.addItemToOrder(id)
      return
    }
    alerts.alert(
      localiseText.getText('alert-menu-closed|title|ordering for later', { case: 'title' }),
      localiseText.getText(
        'alert-menu-closed|text|we are currently closed, however you can schedule your order for a later time at checkout.',
        { case: 'sentence' },
      ),
      () => {
        hasToldOfClosure = true
        adding.addItemToOrder(id)
      },
    )
  },

  /** Adds a dish at once, unless there are options to choose first. */
  addItemToOrder(id: string | number): void {
    const item = menuData.getItemJSONById(id)
    if (item && !itemOptions.hasOptions(item)) cartLines.addToCart(item.id)
  },

  /** Adds a dish from its page with the options that are chosen there. */
  addItemInInfoView(item: ViewedItem, quantity: number): void {
    if (itemOptions.hasOptions(item)) {
      const price = itemOptions.unitPrice(item)
      const missing = new Set([
        ...itemOptions.pricingOptions(item, Number(price)),
        ...Object.keys(item.jsonOptions ?? {}).filter((name) => !adding.validateMultiOptions(name, item)),
      ])
      if (missing.size > 0) {
        tellMissing([...missing])
        return
      }
      item.ordered_price = price
      // The cart takes it from here.
      local.keep('strTakeAwayItemViewedJSON', JSON.stringify(item))
    }
    for (let unit = 1; unit <= quantity; unit++) cartLines.addToCart(item.id, unit < quantity)
  },

  /** Whether as much of an option group is chosen as it wants. */
  validateMultiOptions(name: string, item = cart.viewedItem): boolean {
    const group = item.jsonOptions?.[name]
    const count = item.arraySelectedGroupOptions?.[name]?.length ?? 0
    return !group || itemOptions.accepts(group, count)
  },
}

function tellMissing(groups: readonly string[]): void {
  const names = groups.map((name) => stringTools.decodeSpecialHtml(name)).join(', ')
  const shortened = names.length > longestNames ? `${names.slice(0, longestNames)}...` : names
  const intro = localiseText.getText('alert-menu-options|text|please check the following options', {
    case: 'sentence',
  })
  alerts.alert(
    localiseText.getText('alert-menu-options|title|options required', { case: 'title' }),
    `${intro}:<br><br>${stringTools.escapeHtml(shortened)}`,
  )
}
