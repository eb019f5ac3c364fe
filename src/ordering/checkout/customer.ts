import { correctedAddress, findAddress, UserAddresses, userAddresses } from '../../addresses/index.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import type { PaymentAddress } from '../../payment/index.ts'
import type { Field } from '../../screen/fields.ts'
import { cart } from '../cart/cart.ts'

export interface AddressError {
  error: { message: string; code?: string | number | undefined }
}

/** Where addresses have no postcodes, or seldom have one. */
const withoutPostcodes =
  'AE AG AO AW BF BI BJ BO BQ BS BW BZ CD CF CG CI CK CM CW DJ DM ER FJ GA GD GH GM GQ GY HK JM KE KI KM KN KP LC LY ML MO MR MS MW NR NU PA PS QA RW SB SC SL SR SS ST SX SY TD TG TK TL TO TT TV TZ UG VU WS YE ZW'

/** Who orders, and where they live. */
export const customer = {
  /** The contact data of the delivery address, else those of the account. */
  contact() {
    const primary = userAddresses.getPrimaryDeliveryAddress()
    // Copies of the account's, as older versions made them on the phone, would outlive a change of phone number.
    const isCopy = Number(primary?.use_account_details) && !primary?.address_id
    const address = isCopy ? null : primary
    const { FIELDS_CONTACT_NAME: fields } = UserAddresses
    return {
      name: userAddresses.formatAddress(address, { fields }) || (local.getItem('account_name') ?? ''),
      phone: address?.phone || (local.getItem('account_phone') ?? ''),
      email: address?.email || (local.getItem('account_email') ?? ''),
    }
  },

  /** Keeps what a field called "name", "phone" or "email" holds, for orders without an address book. */
  saveClientInfo(field: Field<string>): void {
    local.keep(`account_${field.name}`, field.getValue())
  },

  /** Where everybody collects what was ordered, nobody needs an address. */
  alwaysCollects: (): boolean => state.json_AboutInfo?.collection_only === 'true',

  /** An owner who delivers by now may have left that setting on: only what is collected goes without an address. */
  paysWithoutAddress: (): boolean => customer.alwaysCollects() && cart.orderType === 'Collection',

  /** Everything is known that an order needs. */
  isComplete(): boolean {
    const hasAddress = userAddresses.getPrimaryAddressString() !== ''
    return Object.values(customer.contact()).every(Boolean) && (hasAddress || customer.alwaysCollects())
  },

  /** An address of at least two parts: others can't be found by a carrier. */
  cart_check_user_address_format(): boolean {
    const text = userAddresses.getPrimaryAddressString()
    return text.split(text.includes(',') ? ',' : '\n').length >= 2
  },

  /** The delivery address as payments take it; false when there is none that can be used. */
  async cart_get_user_address(): Promise<PaymentAddress | AddressError | false> {
    const address = userAddresses.getPrimaryDeliveryAddress()
    if (!address || !customer.cart_check_user_address_format()) return false
    const { line1, line2, city, state, postal_code: zip, country_code: country } = address
    const own = { address1: line1, address2: line2, city, state, country, zip }
    if (zip && city && country) return own

    const text = userAddresses.getPrimaryAddressString()
    const { lookup, error } = await findAddress({ address: text }, { timeout: 3000 })
    if (!lookup) {
      console.warn('The delivery address could not be found', error)
      if (city && country && withoutPostcodes.includes(country)) return own
      return customer.paysWithoutAddress() ? false : { error }
    }
    return correctedAddress(own, lookup)
  },
}
