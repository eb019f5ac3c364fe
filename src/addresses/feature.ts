import type { Feature } from '../core/feature.ts'
import { calls } from '../core/calls.ts'
import { local } from '../core/local.ts'
import { publishModule } from '../core/publish.ts'
import { addOlderNames } from '../core/publishedMethods.ts'
import { postcodes } from './postcodes.ts'
import { UserAddresses, userAddresses } from './userAddresses.ts'

export const feature: Feature = {
  publish() {
    addOlderNames(UserAddresses, { _loadData: 'load' })
    publishModule('', { UserAddresses, userAddresses })
    publishModule('tools.string', postcodes)
  },
  restore: load,
  onUserChange: load,
  calls: {
    clearUserAddresses() {
      userAddresses.clearAddresses()
      // What the checkout has kept must not reach the next user's orders.
      for (const key of ['deliveryAddress', 'billingAddress']) local.forget(key)
    },
  },
}

/** The account tab shows the address, and may have been built before it came. */
function load(): void {
  void userAddresses.load().then(() => calls.resetAccountPages?.())
}
