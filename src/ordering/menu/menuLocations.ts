import { SelectField } from '../../screen/index.ts'
import { alerts } from '../../ui/alerts.ts'
import { cart } from '../cart/cart.ts'
import { cartLines } from '../cart/cartLines.ts'
import { defaultLocation } from '../defaultLocation.ts'
import { isSameId } from '../types.ts'
import { chosenLocation, type MenuLocation } from './chosenLocation.ts'

export const menuLocations = {
  /** The field that says whose menu is on show. `onChange` shows that of another location. */
  getLocationSelector(locations: readonly MenuLocation[], onChange: () => void): SelectField {
    const field = new SelectField({
      id: 'menu_location_select',
      name: 'location',
      label: 'Select Menu :',
      cls: 'menu_locations',
      dock: 'top',
      options: locations.map(({ location_id: value, location_name: text }) => ({ value, text })),
    })
    chosenLocation.settle(locations)
    let onShow = chosenLocation.among(locations)
    const show = () => {
      const chosen = chosenLocation.among(locations)
      field.setValue(chosen?.location_id ?? null)
      if (chosen === onShow) return
      onShow = chosen
      onChange()
    }
    show()

    field.on('change', (_: unknown, id: unknown) => {
      const wanted = locations.find((one) => isSameId(one.location_id, id))
      const change = () => {
        clearOrder()
        if (wanted) chosenLocation.pick(wanted)
      }
      if (!wanted || wanted === onShow) show()
      else if (cart.lines.length === 0) change()
      else askToClearOrder((isAgreed) => (isAgreed ? change() : show()))
    })
    // Another menu, another window or a past order that is ordered again may choose, too.
    cart.events.on('change', show)
    defaultLocation.locationSelectors.push(field)
    field.on('destroy', () => {
      cart.events.off('change', show)
      defaultLocation.locationSelectors = defaultLocation.locationSelectors.filter((one) => one !== field)
    })
    return field
  },

  /** A menu is on show. If the order goes to a location of another one, one of this menu is wanted now. */
  comeOnShow(locations: readonly MenuLocation[]): void {
    if (locations.length === 0 || chosenLocation.among(locations)) return
    if (cart.lines.length === 0) {
      chosenLocation.settle(locations)
      return
    }
    askToClearOrder((isAgreed) => {
      if (!isAgreed) return
      clearOrder()
      chosenLocation.settle(locations)
    })
  },
}

function clearOrder(): void {
  cartLines.initCart()
  cartLines.clearCartLocalStorage()
}

let question: InstanceType<typeof alerts.MessageBox> | undefined

function askToClearOrder(callback: (isAgreed: boolean) => void): void {
  // A menu asks as it comes on show, and so does the link that has opened it for one of its locations.
  question?.messageBox?.destroy()
  question = new alerts.MessageBox({
    title: 'Order will be cleared',
    message: 'Changing menu will clear your current order.',
    buttons: alerts.MessageBox.OKCANCEL,
    callback: (answer) => callback(answer === 'ok'),
  })
}
