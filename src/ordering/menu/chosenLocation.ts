import { recordsIn } from '../../core/isRecord.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { deliveryArea } from '../checkout/deliveryArea.ts'
import { menuData } from '../menuData.ts'
import { isSameId, isServedAt, type MenuItem } from '../types.ts'

export interface MenuLocation {
  location_id: string
  location_name: string
  /** True or 1: payments by PayPal go to an account of its own. */
  paypal_enabled?: boolean | string | number | null
}

/** The outlets of a business that has several: each has dishes of its own, besides those for all. */
export function locationsOf(tab: Tab | undefined): MenuLocation[] {
  return recordsIn<MenuLocation>(tab?.locations)
}

/** The menu that says which outlets there are. */
export function menuWithLocations(): Tab | undefined {
  return state.json_Tab_buf?.tabs.find((tab) => tab.name === 'menu' && locationsOf(tab).length > 0)
}

/** The outlets of all menus: each tab may have its own. */
function allLocations(): MenuLocation[] {
  const menus = state.json_Tab_buf?.tabs.filter((tab) => tab.name === 'menu') ?? []
  return menus.flatMap(locationsOf)
}

/** The id of the one that the user has picked; empty while nobody has said which one it is. */
const ownChoice = 'takeaway_ownLocationID'

/**
 * The outlet that gets the order, and its money. The store has its name, its id, and the id once more if it has an account
 * at PayPal. They are written here alone, and together.
 */
export const chosenLocation = {
  /**
   * Nobody has said which one it is: the start may ask, and the next one again if the user was called away. An order that
   * is begun would lose its dishes.
   */
  isAssumed: () => local.getItem(ownChoice) === '' && !cartLines.isOrderBegun(),

  /** Undefined when none is chosen yet, or it has closed. */
  among(locations: readonly MenuLocation[]): MenuLocation | undefined {
    const [id, name] = ['takeaway_locationID', 'takeaway_location'].map((key) => local.getItem(key))
    const isChosen = (one: MenuLocation) => isSameId(one.location_id, id)
    // Two may have the same name, and owners change it. Older versions have kept no id before the menu was open.
    const isKnown = allLocations().some(isChosen)
    return locations.find(isChosen) ?? locations.find((one) => !isKnown && one.location_name === name)
  },

  /** The id for the dishes of a menu; undefined in one without locations. */
  idFor(tab: Tab | undefined): string | undefined {
    const locations = locationsOf(tab)
    return (chosenLocation.among(locations) ?? locations[0])?.location_id
  },

  /** One that has all these dishes: the chosen one if it can be, and when none has. */
  servingAll(dishes: readonly MenuItem[]): MenuLocation | undefined {
    const locations = allLocations()
    const chosen = chosenLocation.among(locations)
    const hasAll = ({ location_id: id }: MenuLocation) => dishes.every((dish) => isServedAt(dish, id))
    return [chosen, ...locations].find((one) => one && hasAll(one)) ?? chosen
  },

  /** Whether the chosen one has a dish. Lines of the cart don't say where theirs is from. */
  serves(id: string | number): boolean {
    const dish = menuData.getItemJSONById(id)
    return !dish || isServedAt(dish, local.getItem('takeaway_locationID') ?? undefined)
  },

  /**
   * Makes sure that there is one: the one that the user has picked, else the owner's or the one that is stored. Once dishes
   * are in the cart it stays, also when it is one of another menu.
   */
  settle(locations: readonly MenuLocation[]): void {
    const isBegun = cartLines.isOrderBegun()
    const chosen = chosenLocation.among(locations)
    const own = locations.find((one) => isSameId(one.location_id, local.getItem(ownChoice)))
    const byOwner = state.json_AboutInfo?.default_location
    const wanted = own ?? locations.findLast((one) => one === chosen || isSameId(one.location_id, byOwner))
    const location = isBegun ? chosen : wanted
    const isElsewhere = !location && chosenLocation.among(allLocations()) !== undefined
    if (isElsewhere && isBegun) return
    if (!location && !isElsewhere) local.keep(ownChoice, '')
    chosenLocation.take(location ?? locations[0])
  },

  pick(location: MenuLocation): void {
    local.keep(ownChoice, location.location_id)
    chosenLocation.take(location)
  },

  /** What it doesn't have leaves the cart. It has tables of its own, and may deliver for another fee. */
  take(location: MenuLocation | undefined): void {
    const isAnother = !isSameId(location?.location_id ?? null, local.getItem('takeaway_locationID'))
    if (isAnother) cart.tableNumber = null
    if (location) {
      local.keep('takeaway_location', location.location_name)
      local.keep('takeaway_locationID', location.location_id)
      chosenLocation.changePayPalByLocation(location.location_id, [location])
    } else {
      for (const key of ['takeaway_location', 'takeaway_locationID', 'takeaway_paypal_locationID']) {
        local.forget(key)
      }
    }
    const lines = cart.lines.filter(({ id }) => chosenLocation.serves(id))
    if (lines.length < cart.lines.length) cartLines.replaceLines(lines)
    else cart.changed()
    if (isAnother && cart.deliveryArea) deliveryArea.forget()
  },

  changePayPalByLocation(id: string, locations: readonly MenuLocation[]): void {
    const location = locations.find((one) => isSameId(one.location_id, id))
    const hasAccount = ['true', '1'].includes(String(location?.paypal_enabled))
    if (hasAccount) local.keep('takeaway_paypal_locationID', id)
    else local.forget('takeaway_paypal_locationID')
  },
}
