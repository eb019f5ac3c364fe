import { findAddress, userAddresses, type PaymentAddress, type UserAddress } from '../addresses/index.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { storedJson } from '../core/storedJson.ts'
import { whileMasked } from '../ui/whileMasked.ts'

/** The longest wait for the address service while somebody pays, in ms. */
export const lookupTime = 3000

/** Where the order in hand goes, if its checkout has asked: not always to the customer's own address. */
export const orderAddress: { entered?: PaymentAddress | undefined } = {}

/** The user's own address: the primary one, else the one that older versions have kept as a text. */
export async function getUserAddress(): Promise<PaymentAddress | undefined> {
  const primary = userAddresses.getPrimaryDeliveryAddress()
  if (primary) return toPaymentAddress(primary)
  const text = local.getItem('user_address')
  if (!text) return undefined
  const zip = local.getItem('user_postcode')
  const address = [text, zip].filter(Boolean).join(', ')
  const { lookup } = await whileMasked(findAddress({ address }, { timeout: lookupTime }))
  if (!lookup?.getBestResult()) {
    console.warn('The address of the account could not be found')
    return undefined
  }
  return { ...lookup.parseResult(), ...(zip && { zip }), ...accountContact() }
}

/** The contact is that of the account. */
export function toPaymentAddress(address: UserAddress): PaymentAddress {
  return {
    ...accountContact(),
    address1: address.line1,
    address2: address.line2,
    city: address.city,
    state: address.state,
    country: address.country_code,
    zip: address.postal_code,
  }
}

/** What the user has entered in a checkout: the "deliveryAddress" or the "billingAddress". */
export function storedAddress(key: string): PaymentAddress | undefined {
  const address = storedJson(key)
  return isRecord(address) ? address : undefined
}

function accountContact(): PaymentAddress {
  return {
    name: local.getItem('user_fullname'),
    email: local.getItem('user_email'),
    phone: local.getItem('user_phone'),
  }
}
