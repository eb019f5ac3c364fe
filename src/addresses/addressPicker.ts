import { html } from 'lit-html'
import { state } from '../core/state.ts'
import { MapView, type PlaceMap, type Position } from '../maps/index.ts'
import { Component, Form, Panel, SelectField, TextField } from '../screen/index.ts'
import type { LookupSearch } from '../services/addressLookup.ts'
import { position as phonePosition } from '../services/position.ts'
import { userSession } from '../services/session.ts'
import { makeRoomForTyping } from '../shell/typing.ts'
import { alerts } from '../ui/alerts.ts'
import { localiseText } from '../ui/localiseText.ts'
import { maskElement } from '../ui/mask.ts'
import { ModalActionSheet } from '../ui/modalActionSheet.ts'
import { submitButton } from '../ui/submitButton.ts'
import { toast } from '../ui/toast.ts'
import { findAddress, type AddressLookup } from './findAddress.ts'
import './addresses.css'
import { joinFullName, splitFullName } from './contactNames.ts'
import { CountryList } from './countries.ts'
import type { UserAddress } from './types.ts'

/** How far the pin may be from the place that was found, in metres. */
const correctionRadius = 150
const mapZoom = 16
/** The room that a sheet leaves above and below. */
const margins = 60
const mapSheetHeight = 580
/** The longest wait for the address service, in ms. */
const patience = 15_000

const label = localiseText.from('user-address|label', { case: 'title' })
const buttonText = localiseText.from('user-address|button', { case: 'title' })

interface AddressPickerOptions {
  /** The address to change; none for a new one. */
  data?: UserAddress | null
  /** Gets the address when the user saves. */
  callback?: (address: UserAddress) => void
}

/** A sheet in which the user enters a delivery address and then sees on a map whether it is the right place. */
export class AddressPicker {
  private readonly callback: AddressPickerOptions['callback']
  private readonly sheet: ModalActionSheet
  private readonly step1: Panel
  private readonly step2: Panel
  private readonly form: Form
  private readonly id: UserAddress['address_id']
  private readonly nickname: string
  /** Who receives the order: a part of the address that is not on show. */
  private readonly contact: Pick<
    UserAddress,
    'use_account_details' | 'firstname' | 'lastname' | 'phone' | 'email'
  >
  private place: Position | undefined
  /** What stood in the fields when `place` was found. */
  private placedFields: string | undefined
  private mapView: MapView | undefined
  /** The user waits for the phone to say where it is. */
  private isLocating = false
  /** Where the pin may be moved. */
  private zone: ReturnType<PlaceMap['addCircle']> | undefined
  private zoneCentre: Position | undefined

  constructor({ data, callback }: AddressPickerOptions = {}) {
    this.callback = callback
    this.id = data?.address_id || null
    this.nickname = data?.address_nickname || 'Delivery'
    this.contact = contactOf(data)
    this.form = new Form({ cls: 'address_picker_form', items: addressFields(data) })
    this.step1 = new Panel({ items: [this.searchForm(), this.form] })
    this.step2 = new Panel({ layout: 'vbox', flex: 1, hidden: true, items: [mapHint()] })
    const { lat = 0, lon = 0 } = data ?? {}
    if (Number(lat) && Number(lon)) this.setPlace({ lat, lon })
    this.sheet = new ModalActionSheet({
      title: html`${label('delivery address')}`,
      cls: 'address_picker',
      width: ModalActionSheet.COMFORTABLE_MAX,
      items: [this.step1, this.step2],
      height: sheetHeight(),
      destroyOnHide: false,
      show: false,
    })
  }

  show(): void {
    this.sheet.show()
    this.toStep1()
  }

  destroy(): void {
    this.sheet.destroy()
  }

  /** The fields of the address. */
  toStep1(): void {
    this.step2.hide()
    this.step1.show()
    this.sheet.setButtons([{ title: buttonText('next'), ref: 'next', onTap: () => this.next() }])
    this.sheet.setHeight(sheetHeight())
    this.sheet.setScollable(true)
  }

  /** The map, on which the user may move the pin a little. */
  toStep2(): void {
    this.step1.hide()
    this.step2.show()
    this.sheet.setButtons([
      { title: buttonText('save'), ref: 'save', onTap: () => this.save() },
      { title: buttonText('back'), ref: 'back', onTap: () => (this.toStep1(), false) },
    ])
    this.sheet.setHeight(Math.min(mapSheetHeight, sheetHeight()))
    this.sheet.setScollable(false)
    if (this.mapView) this.startCorrection()
    else this.addMap()
  }

  /** The address as it will be saved. */
  getData(): UserAddress {
    return {
      address_id: this.id,
      type: 'delivery',
      address_nickname: this.nickname,
      is_default: userSession.isLoggedIn() ? 1 : 0,
      ...this.contact,
      ...this.form.getValues(),
      ...this.place,
    }
  }

  /** False after a notice of what is missing. */
  validateForm(): boolean {
    const missing = ['line1', 'city', 'country_code'].flatMap((name) => {
      const field = this.form.getField(name)
      return field?.getValue() ? [] : (field?.config.label ?? [])
    })
    if (missing.length > 0) toast.af_notify({ text: `${label('required')}: ${missing.join(', ')}`, time: 2 })
    return missing.length === 0
  }

  private searchForm(): Form {
    const field = new TextField({
      name: 'search',
      type: 'search',
      label: label('find address'),
      placeholder: localiseText.getText('tab-account-details|hint|search by address', { case: 'title' }),
    })
    const here = submitButton({ text: buttonText('use my location'), send: () => this.searchHere() })
    const form = new Form({ cls: 'address_picker_search', items: [field, here] })
    makeRoomForTyping(form)
    form.on('submit', () => {
      const address = field.getValue().trim()
      if (address) void this.search({ address })
    })
    return form
  }

  private async searchHere(): Promise<void> {
    const before = this.fieldsText()
    this.isLocating = true
    const isKnown = await new Promise<boolean>((resolve) => {
      phonePosition.getLocation(
        () => resolve(true),
        () => resolve(false),
      )
    })
    // That may take long: by then the user may have typed the address, or gone on to the map.
    if (!this.isOpen() || !this.isLocating || this.fieldsText() !== before) return
    if (isKnown) await this.search(state.currentPosForDirectory ?? {})
    else {
      alerts.alert(
        'Location Error',
        'Could not determine your location. Please ensure you have allowed this App to use your location.',
      )
    }
  }

  /** Fills the fields with the best place that is found. */
  private async search(query: LookupSearch): Promise<void> {
    const lookup = await this.lookUp(query)
    if (!lookup) return
    const { address1, address2, city, state, zip, country } = lookup.parseResult()
    this.form.setValues({
      line1: address1,
      line2: address2,
      city: city ?? '',
      state: state ?? '',
      postal_code: zip ?? '',
      country_code: country,
    })
    this.setPlace(placeOf(lookup))
  }

  private next(): false {
    if (this.validateForm()) void this.placeAddress()
    return false
  }

  /** Looks the address up, unless its place is known. */
  private async placeAddress(): Promise<void> {
    this.isLocating = false
    if (!this.place || this.placedFields !== this.fieldsText()) {
      const lookup = await this.lookUp({ address: this.addressText() })
      if (!lookup) return
      this.setPlace(placeOf(lookup))
    }
    this.toStep2()
  }

  /** The answer, if there is a place in it. Otherwise the user has been told, or has closed the sheet. */
  private async lookUp(query: LookupSearch): Promise<AddressLookup | undefined> {
    if (!this.sheet.panel) return undefined
    const uncover = maskElement(this.sheet.panel)
    const { lookup, error } = await findAddress(query, { timeout: patience })
    uncover()
    if (!this.isOpen()) return undefined
    if (error) alerts.alert(null, error.message)
    else if (lookup && !placeOf(lookup)) {
      alerts.alert(label('unable to find address'), label('please check the address entered and try again.'))
    } else return lookup
    return undefined
  }

  private addressText(): string {
    return ['line1', 'city', 'state', 'country_code']
      .map((name) => this.form.getField(name)?.getValue())
      .join(', ')
  }

  private fieldsText(): string {
    return JSON.stringify(this.form.getValues())
  }

  private setPlace(place: Position | undefined): void {
    this.place = place
    this.placedFields = this.fieldsText()
  }

  private isOpen(): boolean {
    return this.sheet.panel?.shown ?? false
  }

  private addMap(): void {
    if (!this.place) return
    const pin = html`<img src="images/marker.png" alt="" />`
    const place = new Panel({ cls: 'address_picker_map', flex: 1 })
    this.mapView = new MapView({
      height: '100%',
      centre: this.place,
      zoom: mapZoom,
      onReady: (map) => {
        place.add(new Component({ cls: 'address_picker_pin', content: pin }))
        this.startCorrection()
        map.onMoveEnd(() => this.pinMoved())
      },
    })
    place.add(this.mapView)
    this.step2.add(place)
  }

  /** Starts from the place as it is now, earlier corrections included. */
  private startCorrection(): void {
    const map = this.mapView?.map
    const centre = this.place
    if (!map || !centre) return
    // First, for the map may say at once that it has moved.
    this.zoneCentre = centre
    map.setCentre(centre, mapZoom)
    if (this.zone) this.zone.moveTo(centre)
    else this.zone = map.addCircle(centre, correctionRadius)
  }

  private pinMoved(): void {
    const map = this.mapView?.map
    if (!map || !this.step2.isVisible()) return
    if (this.isPinInZone()) this.place = map.getCentre()
    else refuseCorrection()
  }

  private isPinInZone(): boolean {
    const map = this.mapView?.map
    if (!map || !this.zoneCentre) return true
    return map.distance(this.zoneCentre, map.getCentre()) <= correctionRadius
  }

  private save(): false {
    if (this.isPinInZone()) {
      // First, for the callback may show what comes next.
      this.sheet.hide()
      this.callback?.(this.getData())
    } else refuseCorrection()
    return false
  }
}

/** Where patches replace the picker. */
export const addressPickers = { AddressPicker }

function addressFields(data: UserAddress | null | undefined): Component[] {
  const text = (name: string, words: string, autocomplete: string, required = false) =>
    new TextField({ name, label: label(words), value: String(data?.[name] ?? ''), autocomplete, required })
  const country = data?.country_code === 'UK' ? 'GB' : data?.country_code
  return [
    text('line1', 'line 1', 'address-line1', true),
    text('line2', 'line 2', 'address-line2'),
    text('city', 'city', 'address-level2', true),
    text('state', 'state', 'address-level1'),
    text('postal_code', 'postcode', 'postal-code'),
    new SelectField({
      name: 'country_code',
      label: label('country'),
      required: true,
      options: Object.entries(new CountryList().getCountryMapping()).map(([value, text]) => ({
        value,
        text,
      })),
      value: country || state.json_AboutInfo?.app_country_code,
    }),
  ]
}

/** A new address is for the user of the account. */
function contactOf(data: UserAddress | null | undefined): UserAddress {
  if (!data || Number(data.use_account_details)) return { use_account_details: 1 }
  const { phone = '', email = '' } = data
  const name = splitFullName(joinFullName(data.firstname, data.lastname))
  return { use_account_details: 0, ...name, phone, email }
}

function placeOf(lookup: AddressLookup): Position | undefined {
  const location = lookup.getBestResult()?.geometry?.location
  return location && { lat: location.lat, lon: location.lng }
}

function mapHint(): Component {
  const text = localiseText.getText(
    'user-address|label|is this location correct? move the map to make corrections.',
    { case: 'sentence' },
  )
  return new Component({ cls: 'address_picker_hint', content: text })
}

function refuseCorrection(): void {
  alerts.alert(label('Unable to pick this location'), label('Please check location inside highlighted area'))
}

function sheetHeight(): number {
  return state.app_height - margins
}
