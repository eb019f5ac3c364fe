import { local } from '../core/local.ts'
import { splitFullName } from './contactNames.ts'
import type { UserAddress } from './types.ts'

/** The address that the account form of older versions has stored, which knew only one. */
export function olderAddress(): UserAddress | undefined {
  const text = local.getItem('account_address')
  if (text) {
    return {
      ...addressFromText(text),
      use_account_details: 1,
      phone: local.getItem('account_phone') ?? '',
      email: local.getItem('account_email') ?? '',
      ...splitFullName(local.getItem('account_name')),
    }
  }
  const postal_code = local.getItem('account_postcode')
  return postal_code ? { type: 'delivery', postal_code, use_account_details: 1 } : undefined
}

/** Reads "line 1, city, state, country" or a shorter form. */
function addressFromText(text: string): UserAddress {
  const [line1 = '', city = '', ...region] = text.split(',').map((part) => part.trim())
  const [state = '', country_code = ''] = region.length > 1 ? region : ['', ...region]
  return {
    type: 'delivery',
    address_nickname: '',
    country_code,
    state,
    city,
    line1,
    line2: '',
    postal_code: '',
  }
}
