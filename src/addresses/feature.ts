import type { Feature } from '../core/feature.ts'
import { calls } from '../core/calls.ts'
import { followReturn } from '../core/followReturn.ts'
import { local } from '../core/local.ts'
import { publishModule } from '../core/publish.ts'
import { addOlderNames } from '../core/publishedMethods.ts'
import { userProfile } from '../services/userProfile.ts'
import { postcodes } from './postcodes.ts'
import { UserAddresses, userAddresses } from './userAddresses.ts'

/** How long what the server has told is good, in ms: most looks at the phone cost no request. */
const freshness = 5 * 60_000
let asked = 0

export const feature: Feature = {
  publish() {
    addOlderNames(UserAddresses, { _loadData: 'load' })
    publishModule('', { UserAddresses, userAddresses })
    publishModule('tools.string', postcodes)
  },
  restore() {
    noteAsked()
    load()
    userAddresses.followOtherWindows()
    followReturn(() => void comeBack())
  },
  onUserChange: load,
  calls: {
    clearUserAddresses() {
      userAddresses.clearAddresses()
      // What the checkout has kept must not reach the next user's orders.
      for (const key of ['deliveryAddress', 'billingAddress']) local.forget(key)
    },
  },
}

/** The user may have moved house, or changed their number, on another phone since they looked at this one. */
async function comeBack(): Promise<void> {
  if (Date.now() - asked < freshness) return
  noteAsked()
  void userProfile.fetchDetails({ showMask: false, isContactOnly: true })
  const before = userAddresses.getPrimaryAddressString()
  await userAddresses.saved
  await userAddresses.load()
  if (userAddresses.getPrimaryAddressString() === before) return
  calls.resetAccountPages?.()
  calls.forgetDeliveryArea?.()
}

/** A phone that starts or wakes up without a connection asks again when it has one. */
function noteAsked(): void {
  if (navigator.onLine) asked = Date.now()
}

/** The account tab shows the address, and may have been built before it came. */
function load(): void {
  void userAddresses.load().then(() => calls.resetAccountPages?.())
}
