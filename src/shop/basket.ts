import { state } from '../core/state.ts'
import { readAmount } from '../core/prices.ts'
import { Observable } from '../screen/events.ts'
import { showBadge } from '../shell/mainPanel.ts'
import { alerts } from '../ui/alerts.ts'
import { toast } from '../ui/toast.ts'
import { noteOf } from './options.ts'
import type { ShopBasketRow, ShopProductDetail } from './types.ts'

/** Tells of *change*: the rows are others, or their editing has begun or ended. */
export const basketEvents = new Observable()

/** The shop's basket. It lives as long as the page. */
export const basket = {
  /** The rows show how to remove them. */
  isEditing: false,

  /** Adds one unit of a product, as it is chosen now, unless there are no more in stock. */
  onAddedToBasket(product: ShopProductDetail): void {
    if (!isInStock(product)) return
    const row: ShopBasketRow = structuredClone(product)
    row.note = noteOf(row.options ?? [])
    basket.isEditing = false
    changeRows([...state.json_ProductAdded_forShopping, row])
    toast.af_notify({ text: 'Added to Basket' })
  },

  /** Takes out these units, with the options that they have; what has come in since stays. */
  takeOut(rows: readonly ShopBasketRow[]): void {
    const units = rows.map(unitOf)
    const isLeft = (row: ShopBasketRow) => {
      const at = units.indexOf(unitOf(row))
      if (at >= 0) units.splice(at, 1)
      return at < 0
    }
    changeRows(state.json_ProductAdded_forShopping.filter(isLeft))
  },

  shop_basket_empty(): void {
    changeRows([])
  },

  onBesketEdit(): void {
    basket.isEditing = true
    basket.updateTotalPrice_Number_Basket()
  },

  onBesketDone(): void {
    basket.isEditing = false
    basket.updateTotalPrice_Number_Basket()
  },

  /** Shows the basket as it is now, wherever it is on the screen. */
  updateTotalPrice_Number_Basket(): void {
    showBadge('shopBasket', state.json_ProductAdded_forShopping.length, 0)
    basketEvents.fire('change')
  },
}

/** What makes two rows units of the same. */
export function unitOf({ SKU, note, Price }: ShopBasketRow): string {
  return JSON.stringify([String(SKU), note, Price])
}

function changeRows(rows: ShopBasketRow[]): void {
  state.json_ProductAdded_forShopping = rows
  basket.updateTotalPrice_Number_Basket()
}

/** False when no more can be added: the user has been told. */
function isInStock({ SKU, StockLevel }: ShopProductDetail): boolean {
  const stock = readAmount(StockLevel)
  if (stock === undefined) return true
  if (stock < 1) {
    alerts.alert('Out of stock', 'This product is out of stock.')
    return false
  }
  const added = state.json_ProductAdded_forShopping.filter((row) => row.SKU === SKU).length
  if (added < Math.floor(stock)) return true
  alerts.alert('Stock Level Reached', 'The maximum quantity of this item is already in your basket.')
  return false
}
