import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { loginAjax } from './ajax.ts'

/** What the server knows of the user, as far as the player reads it. */
interface AccountDetails {
  user_username?: unknown
  user_fullname?: unknown
  user_email?: unknown
  user_phone?: unknown
  /** The takeaway loyalty balance. */
  user_loyalty_available?: unknown
  user_total_spend?: unknown
  [field: string]: unknown
}

/** The keys of older versions, and where their values belong now. */
const movedKeys = {
  account_name: 'user_fullname',
  account_email: 'user_email',
  account_phone: 'user_phone',
  account_postcode: 'user_postcode',
  account_address: 'user_address',
}

/** Stored while the server's details of the user are still to come. */
const awaitedKey = 'profileAwaited'

/** The user's contact data in the local store, which checkout, address forms and others read by key. */
export const userProfile = {
  async refresh({ onError }: { onError?: () => void } = {}): Promise<void> {
    local.keep(awaitedKey, 1)
    const unsent = calls.sendUnsentDetails && (await calls.sendUnsentDetails())
    await loginAjax.ajax({
      url: `${settings.serviceURL}user/getUserAccountDetails.php`,
      // After a refusal there is nothing to wait for: some logins may not see them.
      onComplete: (reply) => reply && local.forget(awaitedKey),
      onSuccess: ({ accountDetails }) => {
        if (isRecord(accountDetails)) userProfile.takeOver({ ...accountDetails, ...unsent })
      },
      onError: () => onError?.(),
    })
  },

  /** A login could not get the server's details: what is sent before they are here would erase them. */
  isAwaited: (): boolean => local.getItem(awaitedKey) !== null,

  /** Takes over what the server has sent about the user. */
  takeOver(details: AccountDetails): void {
    userProfile.keep(details)
    const { user_loyalty_available: loyalty, user_total_spend: spent } = details
    if (loyalty) setLoyalty(Number(loyalty))
    if (parseFloat(String(spent)) > 0) {
      state.appliedOffer = false
      userProfile.endFirstOffer()
    }
    calls.resetAccountPages?.()
    calls.updateWebPages?.()
    const returnUntil = state.returnToCartUntil
    if (returnUntil && returnUntil > new Date()) {
      state.returnToCartUntil = false
      calls.changeToTabType?.('cart')
    }
  },

  /** Ends the offer for a first order: the user has ordered before. */
  endFirstOffer(): void {
    local.keep('first_offer_redeemed', 'true')
    state.firstOffer = false
    try {
      calls.updateShippingCost?.()
    } catch {
      // The cart may not be built yet.
    }
  },

  /** Keeps the details. Values that say nothing become empty texts, in the record too: it may be sent next. */
  keep(details: AccountDetails): void {
    for (const [name, value] of Object.entries(details)) {
      if (value == null || value === 'null' || value === 'undefined') details[name] = ''
    }
    const { user_username = '', user_fullname = '', user_email = '', user_phone = '' } = details
    const kept = {
      user_username,
      user_fullname,
      user_email,
      user_phone,
      account_name: user_fullname,
      account_phone: user_phone,
      account_email: user_email,
    }
    for (const [key, value] of Object.entries(kept)) local.keep(key, String(value))
  },

  moveOlderKeys(): void {
    for (const [old, key] of Object.entries(movedKeys)) {
      const value = local.getItem(old)
      if (value !== null && local.getItem(key) === null) local.keep(key, value)
    }
  },

  textOf(key: string): string {
    const value = local.getItem(key) ?? ''
    return value.toLowerCase() === 'null' ? '' : value
  },

  /** What a new details form starts with. */
  formValues() {
    return {
      user_fullname: userProfile.textOf('user_fullname'),
      user_phone: userProfile.textOf('user_phone'),
      user_email: userProfile.textOf('user_email'),
      user_password: null,
      user_repassword: null,
    }
  },

  /** Forgets the profile. The session is another matter. */
  forget(): void {
    const keys = ['user_id', 'user_username', ...Object.values(movedKeys), ...Object.keys(movedKeys)]
    for (const key of [...keys, awaitedKey]) local.forget(key)
    calls.clearUserAddresses?.()
    setLoyalty(0)
  },
}

function setLoyalty(balance: number): void {
  // The balance takes a new value only while this is raised.
  state.addToLoyalty = true
  calls.account_setLoyalty?.(balance)
  state.addToLoyalty = false
}
