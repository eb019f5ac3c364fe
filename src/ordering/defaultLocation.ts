import type { Field } from '../screen/index.ts'
import { valuePicker } from '../ui/valuePicker.ts'
import { chosenLocation, locationsOf, menuWithLocations } from './menu/chosenLocation.ts'

export const defaultLocation = {
  /** The menu's fields for its location, as many as are built. */
  locationSelectors: [] as Field[],

  /** Chooses a location of a menu that has several: the user's, else the first until the user says more. */
  checkDefaultLocation(): void {
    const menu = menuWithLocations()
    const locations = locationsOf(menu)
    chosenLocation.settle(locations)
    if (!chosenLocation.isAssumed() || menu?.default_location !== 'false') return

    const choose = (position: number) => {
      valuePicker.AF_valuePicker_panel?.hide_anim()
      const chosen = locations[position]
      if (!chosen) return
      chosenLocation.pick(chosen)
      for (const field of defaultLocation.locationSelectors) {
        field.setValue(chosen.location_id)
        field.fire('change', field, chosen.location_id)
      }
    }
    const data = locations.map(({ location_name: item }) => ({ item }))
    valuePicker.AF_valuePicker('Default Location', choose, { data }, { required: true })
  },
}
