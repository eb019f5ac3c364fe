import type { Feature } from '../../core/feature.ts'
import { publishNames } from './names.ts'
import { unsentDetails } from './unsentDetails.ts'
import { account } from './userAccount.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    account: {
      bar: (tab) => account.createUserAccount(tab.label, { isMainTab: true, tab }),
      list: (tab) => account.createUserAccount(tab.label, { tab }),
    },
  },
  restore: () => void unsentDetails.send(),
  calls: {
    sendUnsentDetails: () => unsentDetails.send(),
    logoutAccountPage() {
      account.account_page?._logoutUser()
      return account.account_page !== undefined
    },
    resetAccountPages: () => account.account_page?._setupAccountsPage(true),
  },
}
