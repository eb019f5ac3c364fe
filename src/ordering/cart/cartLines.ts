import { whenFree } from '../../core/blocked.ts'
import { followStore } from '../../core/followStore.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import { storedJson } from '../../core/storedJson.ts'
import { stringTools } from '../../core/tools/string.ts'
import { messageBox } from '../../screen/messageBox.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { toast } from '../../ui/toast.ts'
import { chosenLocation } from '../menu/chosenLocation.ts'
import { menuItems } from '../menu/menuItems.ts'
import { menuData } from '../menuData.ts'
import { isSameId, type CartItem, type MenuItem } from '../types.ts'
import { cart } from './cart.ts'
import { dishOf, lineIdentity } from './lineIdentity.ts'
import { lineNote } from './lineNote.ts'

const storeKey = 'takeaway_OrderCreated'
const longestNote = 50

/** Every change of the cart's lines. Each keeps them for the next start and tells who shows them. */
export const cartLines = {
  /**
   * Adds one unit. A stored line comes back with its choices and its price of then. An item that the menu doesn't have adds
   * nothing.
   */
  addToCart(id: string | number, silent = false, storedLine?: Partial<CartItem>): void {
    const item = (!storedLine && chosenItem(id)) || menuData.getItemJSONById(id, storedLine)
    if (!item) return
    if (!chosenLocation.serves(id)) {
      // The location has changed since the dish came on show: in another window, or with a past order.
      const location = stringTools.escapeHtml(local.getItem('takeaway_location'))
      if (silent !== true) alerts.alertSorry(`${location} does not have this dish.`)
      return
    }
    const unit = toLine(item)
    const lines = [...cart.lines]
    const at = placeOf(unit)
    const equal = lines[at]
    // Whoever has asked for the same dish without onions wants this one without onions, too.
    if (equal) unit.note ||= lineNote.join('', lineNote.ownWords(equal.note))
    lines.splice(equal ? at : lines.length, 0, unit)
    if (silent !== true) {
      const text = localiseText.getText('tab-menu|text|added to order', { case: 'title' })
      toast.af_notify({ text })
    }
    cartLines.replaceLines(lines)
  },

  /** Puts other lines in the place of all there are. */
  replaceLines(lines: CartItem[]): void {
    cart.lines = lines
    const text = JSON.stringify(lines)
    try {
      local.setItem(storeKey, text)
    } catch {
      // The order can go on without its copy.
      local.keep(storeKey, text)
    }
    cart.changed()
  },

  removeFromCart(line: CartItem): void {
    cartLines.replaceLines(without(cart.lines, line, 1))
    toast.af_notify({ text: 'Item Removed' })
  },

  removeManyFromCart(line: CartItem, count: number): void {
    cartLines.replaceLines(without(cart.lines, line, count))
    toast.af_notify({ text: 'Items Removed' })
  },

  /** What stays in the cart without these units. The menu may have come anew since they were ordered. */
  linesWithout(units: readonly CartItem[]): CartItem[] {
    return units.reduce((left, unit) => without(left, unit, 1, dishOf), cart.lines)
  },

  /** The first of each group of equal lines, with their number. */
  getItemsWithQuantities(lines: readonly CartItem[]): CartItem[] {
    const groups: { first: CartItem; identity: unknown }[] = []
    for (const line of lines) {
      const identity = lineIdentity.generateItem(line)
      const known = groups.find((group) => lineIdentity.compareObjects(group.identity, identity))
      if (known) known.first.quantity = (known.first.quantity ?? 1) + 1
      else {
        line.quantity = 1
        groups.push({ first: line, identity })
      }
    }
    return groups.map(({ first }) => first)
  },

  /** Asks for the customer's own words about a line, and gives them to all lines of that dish and its options. */
  addNoteToCart(line: CartItem): void {
    const title = localiseText.getText('tab-cart|title|item note', { case: 'title' })
    const apply = (answer: string, text: string) => {
      if (answer !== 'ok') return
      const dish = withoutNote(line)
      const lines = cart.lines.map((one) => {
        if (!lineIdentity.compareObjects(withoutNote(one), dish)) return one
        // A line that was ordered again has its options in its note.
        return { ...one, note: lineNote.join(lineNote.optionsPart(one.note), text.trim()) }
      })
      cartLines.replaceLines(lines)
    }
    messageBox.prompt(title, null, apply, {
      width: 300,
      input: {
        value: lineNote.ownWords(line.note),
        multiline: true,
        maxLength: longestNote,
        placeholder: '>>',
      },
    })
  },

  /** Whether there are dishes in the cart, or will be once those of an earlier run are back. */
  isOrderBegun(): boolean {
    const stored = storedJson(storeKey)
    return Array.isArray(stored) && stored.length > 0
  },

  /** Puts back what an earlier run has stored; items that have left the menu, or whose location has, stay away. */
  restoreCart(): void {
    const lines = storedJson(storeKey)
    if (!Array.isArray(lines)) return
    for (const line of lines as (CartItem | null)[]) {
      if (line?.id) cartLines.addToCart(line.id, true, line)
    }
  },

  /** All windows of the app have one cart: what is ordered or changed in one doesn't stay as it was in the others. */
  followOtherWindows(): void {
    const keys = [storeKey, 'takeaway_locationID', 'takeaway_OrderNote', 'takeaway_OrderTips'].map((key) =>
      local.storageKey(key),
    )
    const follow = () => {
      isBehind = true
      whenFree(() => cartLines.catchUp())
    }
    followStore((key) => keys.includes(key), follow)
  },

  /** Takes over what another window has done while this one was busy. */
  catchUp(): void {
    if (isBehind) takeStored()
    isBehind = false
  },

  /** Empties the cart; what is stored of it stays. */
  initCart(): void {
    cart.lines = []
    cart.note = ''
    cart.tip = 0
    cart.changed()
  },

  clearCartLocalStorage(): void {
    for (const key of [storeKey, 'takeaway_OrderNote', 'takeaway_OrderTips']) local.forget(key)
  },

  /** 1 when the dish is in the cart. */
  isItemAdded(id: string | number): 0 | 1 {
    return cart.lines.some((line) => isSameId(line.id, id)) ? 1 : 0
  },

  numberOfOrderedItems(): string {
    return String(cart.lines.length - cartLines.isItemAdded('shipping'))
  },

  soldOut(): CartItem[] {
    return cartLines.getItemsWithQuantities(cart.lines).filter(isSoldOut)
  },

  titlesOf(lines: readonly CartItem[]): string {
    return lines
      .filter(isSoldOut)
      .map(({ name }) => name)
      .join(', ')
  },
}

/** Another window has changed the cart, and this one has not taken it over yet. */
let isBehind = false

function takeStored(): void {
  cart.takeNoteAndTip()
  const lines = storedJson(storeKey)
  if (Array.isArray(lines) && lines.length > 0) {
    cart.lines = lines as CartItem[]
    cart.changed()
  } else cartLines.initCart()
}

/** The item whose options have just been chosen, with them. */
function chosenItem(id: string | number): MenuItem | undefined {
  const { id: viewed, ordered_price: price } = cart.viewedItem
  if (!price || !isSameId(viewed, id)) return undefined
  return (storedJson('strTakeAwayItemViewedJSON') as MenuItem | null) ?? undefined
}

/** A line of its own: the menu must not change with the cart. */
function toLine(item: MenuItem | CartItem): CartItem {
  const copy = structuredClone(item) as CartItem
  return { ...copy, note: copy.note || '', ordered_price: copy.ordered_price || copy.price }
}

/** The position of the first line that is the same dish; -1 when there is none. */
function placeOf(unit: CartItem): number {
  const identity = lineIdentity.generateItem(unit)
  return cart.lines.findIndex((line) => {
    const other = lineIdentity.generateItem(line)
    return lineIdentity.compareObjects(other, { ...identity, note: identity.note || other.note })
  })
}

function without(
  lines: readonly CartItem[],
  line: CartItem,
  count: number,
  identityOf = (one: CartItem): object => lineIdentity.generateItem(one),
): CartItem[] {
  const identity = identityOf(line)
  let left = count
  return lines.filter(
    (one) => left <= 0 || !lineIdentity.compareObjects(identityOf(one), identity) || !left--,
  )
}

function withoutNote(line: CartItem): object {
  return { ...lineIdentity.generateItem(line), note: '' }
}

/** The menu may have come anew since the dish was added, also without it or its price. */
function isSoldOut(line: CartItem): boolean {
  const dish = state.json_MenuInfo?.length ? menuData.getItemJSONById(line.id) : line
  return !dish || menuItems.isSoldOut(dish) || !menuItems.hasPrice(dish)
}
