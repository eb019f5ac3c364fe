import { calls } from '../core/calls.ts'
import { followStore } from '../core/followStore.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { person } from '../core/person.ts'
import { settings } from '../core/settings.ts'
import { Turns } from '../core/turns.ts'
import { storedJson } from '../core/storedJson.ts'
import { loginAjax } from '../services/ajax.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import type { AddressPicker } from './addressPicker.ts'
import { olderAddress } from './olderAddresses.ts'
import type { UserAddress } from './types.ts'

/** Names of an address's fields; those of a pair are joined by a blank. */
type FieldList = readonly (string | readonly string[])[]

interface FormatOptions {
  fields?: FieldList
  fieldSeparator?: string
}

interface TypeOptions {
  type?: string
}

const storageKey = 'userAddresses'
/** The user whose last change the server has not answered. */
const unsentKey = 'userAddresses_unsent'

/**
 * The addresses that the user orders to, on the device and, for a logged-in user, on the server. Everybody works with the
 * primary delivery address.
 */
export class UserAddresses {
  static readonly TYPE_DELIVERY = 'delivery'
  static readonly TYPE_BILLING = 'billing'
  static readonly FIELDS_ADDRESS_ONLY: FieldList = ['line1', 'line2', 'city', 'state', 'postal_code']
  static readonly FIELDS_ADDRESS_ONLY_SHORT: FieldList = ['line1', 'city', 'postal_code']
  static readonly FIELDS_ADDRESS_NO_POSTCODE: FieldList = ['line1', 'line2', 'city', 'state']
  static readonly FIELDS_CONTACT_NAME: FieldList = [['firstname', 'lastname']]

  addresses: UserAddress[] = []
  private picker: AddressPicker | undefined
  private readonly turns = new Turns()
  /** Ends when the server has, or has refused, what the user has saved last. */
  saved: Promise<void> = Promise.resolve()

  /** Takes the device's list at once, and the server's when it comes. */
  async load(): Promise<void> {
    this.takeStored()
    const asked = this.turns.ask()
    const fetched = await fetchAddresses()
    const unsent = this.unsent(fetched)
    if (!(fetched || unsent) || !this.turns.isNews(asked)) return
    if (unsent) {
      // Its list would take the place of what the server lacks.
      this.turns.changed()
      this.saved = this.sendToServer(unsent)
    } else if (fetched) {
      local.forget(unsentKey)
      this.replaceAll(fetched)
    }
  }

  /** All windows of the app order to the same address. */
  followOtherWindows(): void {
    const follow = () => {
      this.turns.changed()
      this.takeStored()
      calls.forgetDeliveryArea?.()
    }
    followStore((key) => key === local.storageKey(storageKey), follow)
  }

  clearAddresses(): void {
    this.turns.changed()
    // What it shows would be saved for who comes next.
    this.picker?.destroy()
    local.forget(unsentKey)
    this.replaceAll([])
  }

  getPrimaryAddress({ type = UserAddresses.TYPE_DELIVERY }: TypeOptions = {}): UserAddress | null {
    return this.addresses[this.primaryIndex(type)] ?? null
  }

  getPrimaryDeliveryAddress(): UserAddress | null {
    return this.getPrimaryAddress()
  }

  /** In memory only. */
  setPrimaryDeliveryAddress(address: UserAddress): void {
    this.put(address, this.primaryIndex(UserAddresses.TYPE_DELIVERY))
  }

  getPrimaryAddressString({ type, ...format }: TypeOptions & FormatOptions = {}): string {
    return this.formatAddress(this.getPrimaryAddress({ type }), format)
  }

  getPrimaryAddressContactNameString({ type }: TypeOptions = {}): string {
    return this.getPrimaryAddressString({ type, fields: UserAddresses.FIELDS_CONTACT_NAME })
  }

  /** The address as one text, without gaps for what it lacks. */
  formatAddress(
    address: UserAddress | null | undefined,
    { fields = UserAddresses.FIELDS_ADDRESS_ONLY, fieldSeparator = ', ' }: FormatOptions = {},
  ): string {
    return fields
      .map((field) =>
        typeof field === 'string'
          ? address?.[field]
          : this.formatAddress(address, { fields: field, fieldSeparator: ' ' }),
      )
      .filter(Boolean)
      .join(fieldSeparator)
  }

  getDeliveryAddressPostcode(): string | null {
    return this.getPrimaryDeliveryAddress()?.postal_code || null
  }

  getDeliveryAddressLatLon(): { lat: string | number; lon: string | number } | null {
    const { lat = 0, lon = 0 } = this.getPrimaryDeliveryAddress() ?? {}
    return Number(lat) && Number(lon) ? { lat, lon } : null
  }

  deliveryAddressHasLatLon(): boolean {
    return this.getDeliveryAddressLatLon() !== null
  }

  /** Lets the user enter or change the primary delivery address. `callback` runs once it has been saved. */
  async showDeliveryAddressPicker({
    callback,
  }: { callback?: (address: UserAddress, before: UserAddress | null) => void } = {}): Promise<void> {
    const screen = await fetchScreen(import('./addressPicker.ts'))
    if (!screen) return
    const before = this.getPrimaryDeliveryAddress()
    this.picker?.destroy()
    this.picker = new screen.addressPickers.AddressPicker({
      data: before,
      callback: (address) => {
        this.saveDeliveryAddress(address)
        callback?.(address, before)
      },
    })
    this.picker.show()
  }

  /** An address without an id takes the place of the primary one. */
  saveDeliveryAddress(address: UserAddress): void {
    this.turns.changed()
    const { address_id: id } = address
    const known = id ? this.addresses.findIndex((one) => String(one.address_id) === String(id)) : -1
    this.put(address, known >= 0 ? known : this.primaryIndex(UserAddresses.TYPE_DELIVERY))
    if (Number(address.is_default)) {
      this.saved = this.sendToServer(address)
      for (const other of this.addresses) if (Number(other.sort) === -1) other.sort = 0
      address.sort = -1
    }
    this.store()
    calls.forgetDeliveryArea?.()
  }

  /** The address as an order carries it. */
  formatToClientInfo(address: UserAddress | null | undefined): Record<string, unknown> {
    const info: Record<string, unknown> = {}
    for (const [field, value] of Object.entries(address ?? {})) info[clientInfoName(field)] = value
    if (!Number(address?.use_account_details)) return info
    const words = local.getItem('user_fullname')?.trim().split(' ')
    const phone = local.getItem('account_phone')
    const email = local.getItem('account_email')
    return {
      ...info,
      ...(words && { first_name: words[0], last_name: words.at(-1) }),
      ...(phone && { phone }),
      ...(email && { email }),
    }
  }

  private takeStored(): void {
    const stored = storedJson(storageKey)
    if (Array.isArray(stored)) this.replaceAll(stored as UserAddress[])
    else if (local.getItem(storageKey) === null) {
      const older = olderAddress()
      // Somebody may have logged out in another tab.
      this.replaceAll(older ? [older] : [])
    }
  }

  private replaceAll(addresses: UserAddress[]): void {
    // Payment services know the country by its proper code alone.
    for (const address of addresses) if (address.country_code === 'UK') address.country_code = 'GB'
    this.addresses = addresses
    this.store()
  }

  /** In place of the one at this position, or at the end when there is none. */
  private put(address: UserAddress, position: number): void {
    if (position < 0) this.addresses.push(address)
    else this.addresses[position] = address
  }

  /** The lowest rank wins, and the earlier one of equals. */
  private primaryIndex(type: string): number {
    return this.addresses.reduce((best, address, position) => {
      if (address.type !== type) return best
      const isBetter = best < 0 || Number(address.sort) < Number(this.addresses[best]?.sort)
      return isBetter ? position : best
    }, -1)
  }

  /** What the user has saved last, if the server has not answered then and its list doesn't have it. */
  private unsent(known: UserAddress[] = []): UserAddress | null {
    const text = this.getPrimaryAddressString()
    const isUnsent = local.getItem(unsentKey) === person.user()
    return isUnsent && !known.some((one) => this.formatAddress(one) === text)
      ? this.getPrimaryAddress()
      : null
  }

  /** The server's copy gives the address its id. Without it, the address stays on this device only. */
  private async sendToServer(address: UserAddress): Promise<void> {
    address.appcode = settings.appcode
    local.keep(unsentKey, person.user())
    await loginAjax.ajax({
      url: `${settings.serviceURL}saveUserAddress.php`,
      type: 'POST',
      data: { ...address },
      showMask: false,
      onComplete: (reply) => {
        // A refusal is an answer, too, but not that of a login. One to an earlier change is none to the last.
        const isAnswer = reply && reply.error !== new loginAjax.AjaxRequest().ERROR_INVALID_AUTH
        if (isAnswer && address === this.getPrimaryAddress()) local.forget(unsentKey)
      },
      onSuccess: ({ address_id }) => {
        if (!address_id) return
        address.address_id = address_id as string | number
        this.store()
      },
    })
  }

  private store(): void {
    if (this.addresses.length === 0) local.forget(storageKey)
    else local.keep(storageKey, JSON.stringify(this.addresses))
  }
}

export const userAddresses = new UserAddresses()

/** The server's list, when it has one and somebody is logged in. */
async function fetchAddresses(): Promise<UserAddress[] | undefined> {
  let found: UserAddress[] | undefined
  await loginAjax.ajax({
    url: `${settings.serviceURL}getUserAddresses.php`,
    showMask: false,
    onSuccess: ({ user_addresses: list }) => {
      if (Array.isArray(list) && list.length > 0) found = list.filter(isRecord)
    },
  })
  return found
}

/** "address_id" as "id", "firstname" as "first_name". */
function clientInfoName(field: string): string {
  return field.replace(/^address_/, '').replace(/^(first|last)name$/, '$1_name')
}
