import { html } from 'lit-html'
import { state } from '../../core/state.ts'
import { TextField } from '../../screen/fields.ts'
import type { Columns } from '../../screen/picker.ts'
import { addressSearch, type LookupSearch } from '../../services/addressLookup.ts'
import { position } from '../../services/position.ts'
import { alerts } from '../../ui/alerts.ts'
import { localiseText } from '../../ui/localiseText.ts'
import { mask } from '../../ui/mask.ts'
import { TitledPicker } from '../../ui/titledPicker.ts'
import type { FieldType } from '../fieldTypes.ts'
import { plainTitle } from '../plainTitle.ts'
import { enter } from './enter.ts'
import './fields.css'

/** The longest wait for an answer: nothing can be tapped meanwhile. */
const patience = 20_000

/** Fields for an address that is looked up. */
export const addressFields: Record<string, FieldType> = {
  address: {
    isGroup: true,
    autosave: 'state',
    build({ name }, form) {
      const firstPostcode = takePostcode(form.record?.[`${name}-postcode`])
      const search = new TextField({
        name: `${name}-address-search`,
        autocomplete: 'off',
        placeholder: 'Search by address...',
        value: firstPostcode,
      })
      const address = new TextField({
        name,
        label: 'Address',
        type: 'multiline',
        autocomplete: 'street-address',
        value: String(form.record?.[name] ?? ''),
      })
      const postcode = new TextField({
        name: `${name}-postcode`,
        label: localiseText.getText('postcode', { case: 'title' }),
        autocomplete: 'postal-code',
        value: firstPostcode,
      })
      const lookup = lookupFor(address, postcode)
      for (const input of [search, postcode]) searchOnLeaving(input, lookup)
      return [
        {
          xtype: 'button',
          ui: 'plain',
          cls: 'form_addressSearchButton form_rowButton',
          html: html`<span class="x-field-label">Search</span><span>Tap to use current location...</span>`,
          handler: () => searchHere(lookup, address),
        },
        search,
        address,
        postcode,
      ]
    },
  },
}

/** Looking at a text without changing it must not replace the address, unless nothing was found for it yet. */
function searchOnLeaving(input: TextField, lookup: Lookup): void {
  let isRepeated = false
  const search = () => void lookup.search({ address: input.getValue() })
  input.control.addEventListener('focus', () => (isRepeated = lookup.hasFailed(input.getValue())))
  input.control.addEventListener('change', () => {
    isRepeated = false
    search()
  })
  input.control.addEventListener('blur', () => {
    if (isRepeated) search()
    isRepeated = false
  })
}

interface Lookup {
  search(what: LookupSearch): Promise<void> | false
  /** Nothing was found for this text, which was the last one. */
  hasFailed(text: string): boolean
  /** The address that stands there is none that was found. */
  isTyped(): boolean
}

/** What it finds goes into the fields. An address that there is not empties them; an unknown postcode may be a new one. */
function lookupFor(address: TextField, postcode: TextField): Lookup {
  let asked: string | undefined
  let failed: string | undefined
  /** What a look-up has put there. The address of a record may have been typed. */
  let shown = ''
  /** What the last search may replace: the address that stood there when it began. A postcode replaces none that was typed. */
  let before: string | undefined
  const isTyped = () => address.getValue() !== '' && address.getValue() !== shown
  const mayReplace = () => !isTyped() || address.getValue() === before
  const show = (found = '', foundPostcode = '') => {
    shown = found
    postcode.setValue(foundPostcode)
    enter(address, found)
  }
  const lookup = new addressSearch.AddressLookup({
    timeout: patience,
    success() {
      // A postcode leads to a street at best: it must not take the house away that somebody has typed.
      if (!mayReplace()) return
      const best = lookup.getBestResult()
      show(best && lookup.getFormattedAddress(best), lookup.getAddressComponent(best, 'postal_code'))
    },
    error(problem) {
      failed = asked
      if (!address.isVisible()) return
      // Without an answer nothing speaks against what stands there.
      const isNowhere = problem === addressSearch.AddressLookup._errorInfo.ZERO_RESULTS
      if (isNowhere && asked && address.getValue() === before) show()
      alerts.alert('', problem.message)
    },
  })
  return {
    search(what) {
      asked = what.address
      if (asked !== '') before = asked === postcode.getValue() ? undefined : address.getValue()
      failed = undefined
      return lookup.search(what)
    },
    hasFailed: (text) => text !== '' && text === failed && mayReplace(),
    isTyped,
  }
}

/** The phone may take long to know where it is: by then the user may have typed the address, or gone on to another page. */
function searchHere(lookup: Lookup, address: TextField): void {
  const before = address.getValue()
  const found = async () => {
    if (!address.isVisible() || (lookup.isTyped() && address.getValue() !== before)) return
    mask.show()
    await lookup.search(state.currentPosForDirectory ?? {})
    mask.hide()
  }
  const lost = () => {
    if (!address.isVisible()) return
    alerts.alert(
      'Location Error',
      'Could not determine your location. Please ensure you have allowed this App to use your location.',
    )
  }
  position.getLocation(() => void found(), lost)
}

/** Of several postcodes, each opening of the record shows the next one. */
function takePostcode(stored: unknown): string {
  if (!Array.isArray(stored)) return String(stored ?? '')
  const [first] = stored.splice(0, 1)
  if (first !== undefined) stored.push(first)
  return String(first ?? '')
}

/** Choosing from addresses on a wheel. */
export const addressPicker = {
  showAddressPicker(addresses: readonly string[], control: TextField): void {
    const picker = new TitledPicker({
      title: 'Select Address',
      destroyOnHide: true,
      slots: [{ name: 'address', data: addresses.map((text) => ({ text, value: text })) }],
    })
    picker.setValue({ address: control.getValue() })
    // Address services write some characters as HTML does.
    picker.on('change', (_: unknown, { address }: Columns) => enter(control, plainTitle(String(address))))
    picker.show()
  },
}
