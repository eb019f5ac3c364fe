import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import type { Field } from '../screen/index.ts'
import { valuePicker } from '../ui/valuePicker.ts'

export const defaultLocation = {
  /** The menu's fields for its location, as many as are built. */
  locationSelectors: [] as Field[],

  /** Chooses a location of a menu that has several: the user's, else the first until the user says more. */
  checkDefaultLocation(): void {
    const menu = state.json_Tab_buf?.tabs.find((tab) => tab.name === 'menu')
    const locations = Array.isArray(menu?.locations) ? menu.locations.filter(isRecord) : []
    const data = locations.map((one) => ({ id: one.location_id as string, item: String(one.location_name) }))
    const [first] = data
    if (!first) {
      local.removeItem('takeaway_location')
      return
    }
    if (data.some(({ item }) => item === local.getItem('takeaway_location'))) return
    local.keep('takeaway_location', first.item)
    if (menu?.default_location !== 'false') return

    const choose = (position: number) => {
      valuePicker.AF_valuePicker_panel?.hide_anim()
      const chosen = data[position]
      if (!chosen) return
      local.keep('takeaway_location', chosen.item)
      for (const field of defaultLocation.locationSelectors) {
        field.setValue(chosen.id)
        field.fire('change', field, chosen.id)
      }
    }
    valuePicker.AF_valuePicker('Default Location', choose, { data }, { required: true })
  },
}
