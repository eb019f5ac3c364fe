import { recordsIn } from '../../core/isRecord.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { SelectField } from '../../screen/index.ts'
import { alerts } from '../../ui/alerts.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { isSameId } from '../types.ts'
import { defaultLocation } from '../defaultLocation.ts'

interface MenuLocation {
  location_id: string
  location_name: string
  /** True or "1": payments by PayPal go to an account of its own. */
  paypal_enabled?: boolean | string
}

/** The outlets of a business that has several: each has dishes of its own, besides those for all. */
export function locationsOf(tab: Tab | undefined): MenuLocation[] {
  return recordsIn<MenuLocation>(tab?.locations)
}

/** The id of the chosen one; undefined in a menu without locations. */
export function chosenLocation(tab: Tab | undefined): string | undefined {
  return locationsOf(tab).length > 0 ? (local.getItem('takeaway_locationID') ?? undefined) : undefined
}

export const menuLocations = {
  /** The field that says whose menu is on show. `onChange` shows another one; the cart is empty then. */
  getLocationSelector(locations: readonly MenuLocation[], onChange: () => void): SelectField {
    const field = new SelectField({
      id: 'menu_location_select',
      name: 'location',
      label: 'Select Menu :',
      cls: 'menu_locations',
      dock: 'top',
      options: locations.map(({ location_id: value, location_name: text }) => ({ value, text })),
    })
    const take = (id: unknown) => {
      const location = locations.find((one) => isSameId(one.location_id, id))
      if (!location) return
      field.setValue(location.location_id)
      local.keep('takeaway_location', location.location_name)
      storeLocationId(location.location_id, locations)
    }
    const change = (id: unknown) => {
      take(id)
      cartLines.initCart()
      cartLines.clearCartLocalStorage()
      onChange()
    }

    const preferred = preferredLocation(locations)
    if (preferred) take(preferred.location_id)
    // The start may still ask which one the user wants, as long as no name is stored.
    else if (locations[0]) storeLocationId(locations[0].location_id, locations)

    field.on('change', (_: unknown, id: unknown) => {
      const current = local.getItem('takeaway_locationID')
      if (isSameId(id, current)) take(id)
      else if (cart.lines.length === 0) change(id)
      else askToClearOrder((isAgreed) => (isAgreed ? change(id) : take(current)))
    })
    defaultLocation.locationSelectors.push(field)
    field.on('destroy', () => {
      defaultLocation.locationSelectors = defaultLocation.locationSelectors.filter((one) => one !== field)
    })
    return field
  },

  /** Payments go to the account of the chosen location, if it has one. */
  changePayPalByLocation(id: string, locations: readonly MenuLocation[]): void {
    const location = locations.find((one) => isSameId(one.location_id, id))
    const hasAccount = [true, '1'].includes(location?.paypal_enabled ?? false)
    if (hasAccount) local.keep('takeaway_paypal_locationID', id)
    else local.removeItem('takeaway_paypal_locationID')
  },
}

/** What an order is delivered from, and its payment goes to. */
export function storeLocationId(id: string, locations: readonly MenuLocation[]): void {
  local.keep('takeaway_locationID', id)
  menuLocations.changePayPalByLocation(id, locations)
}

/** The one chosen before or, with an empty cart, the owner's choice; of two the later in the list. */
function preferredLocation(locations: readonly MenuLocation[]): MenuLocation | undefined {
  const name = local.getItem('takeaway_location')
  const id = cartLines.isOrderBegun() ? undefined : state.json_AboutInfo?.default_location
  return locations.findLast((one) => one.location_name === name || isSameId(one.location_id, id))
}

function askToClearOrder(callback: (isAgreed: boolean) => void): void {
  new alerts.MessageBox({
    title: 'Order will be cleared',
    message: 'Changing menu will clear your current order.',
    buttons: alerts.MessageBox.OKCANCEL,
    callback: (answer) => callback(answer === 'ok'),
  })
}
