import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { Field } from '../screen/index.ts'
import { valuePicker } from '../ui/valuePicker.ts'
import { locationsOf, storeLocationId } from './menu/menuLocations.ts'

export const defaultLocation = {
  /** The menu's fields for its location, as many as are built. */
  locationSelectors: [] as Field[],

  /** Chooses a location of a menu that has several: the user's, else the first until the user says more. */
  checkDefaultLocation(): void {
    const menu = state.json_Tab_buf?.tabs.find((tab) => tab.name === 'menu')
    const locations = locationsOf(menu)
    const data = locations.map((one) => ({ id: one.location_id, item: String(one.location_name) }))
    const [first] = data
    if (!first) {
      // Nothing must be delivered from, or paid to, a location of former days.
      for (const key of ['takeaway_location', 'takeaway_locationID', 'takeaway_paypal_locationID']) {
        local.removeItem(key)
      }
      return
    }
    if (data.some(({ item }) => item === local.getItem('takeaway_location'))) return
    local.keep('takeaway_location', first.item)
    // A menu that is not on the bar has not been built yet, and the cart may be paid before it is.
    storeLocationId(first.id, locations)
    if (menu?.default_location !== 'false') return

    const choose = (position: number) => {
      valuePicker.AF_valuePicker_panel?.hide_anim()
      const chosen = data[position]
      if (!chosen) return
      local.keep('takeaway_location', chosen.item)
      if (defaultLocation.locationSelectors.length === 0) storeLocationId(chosen.id, locations)
      for (const field of defaultLocation.locationSelectors) {
        field.setValue(chosen.id)
        field.fire('change', field, chosen.id)
      }
    }
    valuePicker.AF_valuePicker('Default Location', choose, { data }, { required: true })
  },
}
