import { html } from 'lit-html'
import { state } from '../../core/state.ts'
import { TextField } from '../../screen/fields.ts'
import type { Columns } from '../../screen/picker.ts'
import { addressSearch, type AddressResult, type LookupSearch } from '../../services/addressLookup.ts'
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
      const lookup = lookupFor({ search, address, postcode })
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
    if (input.getValue()) search()
  })
  input.control.addEventListener('blur', () => {
    if (isRepeated) search()
    isRepeated = false
  })
}

type Lookup = ReturnType<typeof lookupFor>

/** Fills the address and its postcode with what was searched for last. What the user has typed since stays. */
function lookupFor({ search, address, postcode }: Record<'search' | 'address' | 'postcode', TextField>) {
  /** The last search: its text, the address that it may replace, and whether it has failed. */
  let last: { text?: string | undefined; before?: string | undefined; hasFailed?: boolean } = {}
  /** The address that was found last. That of a record may have been typed. */
  let found = ''
  const isUntouched = (before?: string) => ['', found, before].includes(address.getValue())
  const show = (best?: AddressResult) => {
    found = best ? lookup.getFormattedAddress(best) : ''
    postcode.setValue(lookup.getAddressComponent(best, 'postal_code') ?? '')
    enter(address, found)
  }
  const lookup = new addressSearch.AddressLookup({
    timeout: patience,
    success() {
      if (isUntouched(last.before)) show(lookup.getBestResult())
    },
    error(problem) {
      last.hasFailed = true
      if (!address.isVisible()) return
      // Neither a lost answer nor an unknown postcode, which may be a new one, speaks against what stands there.
      const isNowhere = problem === addressSearch.AddressLookup._errorInfo.ZERO_RESULTS
      if (isNowhere && last.text === search.getValue() && address.getValue() === last.before) show()
      alerts.alert('', problem.message)
    },
  })
  return {
    search(what: LookupSearch) {
      // A postcode leads to a street at best: it must not take the house away that somebody has typed.
      const before = what.address === postcode.getValue() ? undefined : address.getValue()
      last = { text: what.address, before }
      return lookup.search(what)
    },

    hasFailed: (text: string) => last.hasFailed === true && text === last.text && isUntouched(last.before),

    /** Tells later whether the user has neither searched for an address nor typed one since. */
    watch() {
      const [latest, before] = [last, address.getValue()]
      return () => (last === latest || !last.text) && isUntouched(before)
    },
  }
}

/** The phone may take long to know where it is: by then the user may want another address, or have gone on to another page. */
function searchHere(lookup: Lookup, address: TextField): void {
  const isStillWanted = lookup.watch()
  const found = async () => {
    if (!address.isVisible() || !isStillWanted()) return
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
