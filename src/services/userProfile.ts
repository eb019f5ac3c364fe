import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { calls } from '../core/calls.ts'
import { person } from '../core/person.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { Turns } from '../core/turns.ts'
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

interface FetchOptions {
  onError?: () => void
  showMask?: boolean
  /** Takes the contact data alone: nothing counts as earned anew, and nobody is led back to the cart. */
  isContactOnly?: boolean
}

/** The keys of older versions, and where their values belong now. */
const movedKeys = {
  account_name: 'user_fullname',
  account_email: 'user_email',
  account_phone: 'user_phone',
  account_postcode: 'user_postcode',
  account_address: 'user_address',
}

/** For whom the server has given its details when it was last asked. */
let known: string | undefined

/** Of several answers the newest counts, and what the user has saved since. */
const turns = new Turns()

/** The user's contact data in the local store, which checkout, address forms and others read by key. */
export const userProfile = {
  /** Takes over what the server knows of the user, then sends what it lacks. */
  async refresh(options: FetchOptions = {}): Promise<void> {
    await userProfile.fetchDetails(options)
    await calls.sendUnsentDetails?.()
  },

  /** The user's changes that the server may not have yet are newer than its details. */
  async fetchDetails({ onError, showMask = true, isContactOnly }: FetchOptions = {}): Promise<void> {
    const turn = turns.ask()
    // Without an answer nobody knows what has been changed on another phone.
    known = undefined
    await loginAjax.ajax({
      url: `${settings.serviceURL}user/getUserAccountDetails.php`,
      showMask,
      onSuccess: ({ accountDetails }) => {
        if (!isRecord(accountDetails) || !turns.isNews(turn)) return
        known = person.user()
        const details = { ...accountDetails, ...calls.unsentDetails?.() }
        if (isContactOnly) {
          userProfile.keep(details)
          calls.resetAccountPages?.()
        } else userProfile.takeOver(details)
      },
      onError: () => onError?.(),
    })
  },

  /** Whether the values are the server's own. Others would take the place of what it has. */
  isKnown: (): boolean => known === person.user(),

  /** Takes over what the server has sent about the user. */
  takeOver(details: AccountDetails): void {
    turns.changed()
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

  /**
   * Keeps the details, and of `rest` what they lack. Values that say nothing become empty texts, in the record too: it may be
   * sent next.
   */
  keep(details: AccountDetails, rest: AccountDetails = {}): void {
    for (const [name, value] of Object.entries(details)) {
      if (value == null || value === 'null' || value === 'undefined') details[name] = ''
    }
    const {
      user_username = '',
      user_fullname = '',
      user_email = '',
      user_phone = '',
    } = { ...rest, ...details }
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
    for (const key of keys) local.forget(key)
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
