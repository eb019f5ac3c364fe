import { UserAddresses, userAddresses } from '../../addresses/index.ts'
import { deviceId } from '../../core/device.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'

/** What the details form is for: to make an account, to log in, or to change the user's details. */
export type DetailsMode = 'create' | 'login' | 'update'

export interface Contact {
  user_fullname: string
  user_phone: string
  user_email: string
}

export interface DetailsValues extends Contact {
  user_password: string
  user_repassword: string
}

/** The form as it is sent. The server keeps what is left out. */
export type SentValues = Partial<Contact> & Omit<DetailsValues, keyof Contact>

const contactFields = ['user_fullname', 'user_phone', 'user_email'] as const

/** The rules of the details form. */
export const details = {
  /** Whether there is something to save. Two different passwords are not finished yet. */
  hasChanged(values: DetailsValues, saved: Partial<DetailsValues>): boolean {
    if (values.user_password !== values.user_repassword) return false
    return values.user_password !== '' || Object.keys(details.changes(values, saved)).length > 0
  },

  changes(values: DetailsValues, saved: Partial<DetailsValues>): Partial<Contact> {
    const changed = contactFields.filter((name) => values[name] !== (saved[name] ?? ''))
    return Object.fromEntries(changed.map((name) => [name, values[name]]))
  },

  /** Title and text of the first thing that is wrong. */
  problemWith(mode: DetailsMode, values: DetailsValues): [title: string, text: string] | undefined {
    const { user_email: email, user_password: password, user_repassword: repeated } = values
    if (mode === 'login') {
      if (!email) return ['', 'Please enter an email / username']
      return password ? undefined : ['', 'Please provide your password.']
    }
    if (password && repeated && password !== repeated) {
      return ['Passwords must match', 'Please check that your password and repeated password are the same.']
    }
    return userAddresses.getPrimaryDeliveryAddress() ? undefined : ['', 'Please provide your address.']
  },

  /** Keeps the values as the user's profile, and gives what the server gets of a new account or of changed details. */
  keep(mode: DetailsMode, values: SentValues): Record<string, unknown> {
    const { user_password, user_repassword, ...contact } = values
    const { user_email } = contact
    const isOtherPhone = platformInfo.isDeviceOs(platformInfo.ANDROID) || platformInfo.isSimulator()
    const record = {
      ...contact,
      ...(user_password && { user_password, user_repassword }),
      appcode: settings.appcode,
      user_id: userSession.getUserId() ?? '',
      action: 'update_user',
      // Who has no e-mail address logs in with a user name, which must stay.
      ...(user_email && { user_username: user_email }),
      user_device_id: state.device_token,
      user_device_uuid: deviceId(),
      user_push_active: 1,
      submissionType: mode,
      ...(mode === 'create' && addressOfNewAccount()),
      ...position(mode),
      user_isiphone: isOtherPhone ? 0 : 1,
    }
    userProfile.keep(record, userProfile.formValues())
    return record
  },
}

function addressOfNewAccount(): Record<string, unknown> {
  const address = userAddresses.getPrimaryDeliveryAddress()
  const fields = UserAddresses.FIELDS_ADDRESS_NO_POSTCODE
  return {
    user_address: userAddresses.getPrimaryAddressString({ fields }),
    addressData: address ?? undefined,
    user_postcode: address?.postal_code,
  }
}

/** Where the user lives, as far as a new account tells; else where the phone is. */
function position(mode: DetailsMode): Record<string, unknown> {
  const home = mode === 'create' ? userAddresses.getDeliveryAddressLatLon() : null
  const place = home ?? state.currentPosForDirectory
  return { user_lat: place?.lat, user_lng: place?.lon }
}
