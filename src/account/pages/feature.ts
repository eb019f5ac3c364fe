import type { Feature } from '../../core/feature.ts'
import { userProfile } from '../../services/userProfile.ts'
import { publishNames } from './names.ts'
import { unsentDetails } from './unsentDetails.ts'
import { account, accountScreens } from './userAccount.ts'

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    account: {
      bar: (tab) => account.open(tab.label, { isMainTab: true, tab }),
      list: (tab) => account.open(tab.label, { tab }),
    },
  },
  restore: () => void userProfile.refresh({ showMask: false, isContactOnly: true }),
  calls: {
    unsentDetails: () => unsentDetails.waiting(),
    sendUnsentDetails: () => unsentDetails.send(),
    logoutAccountPage() {
      for (const screen of accountScreens) screen.logOut()
      return accountScreens.size > 0
    },
    resetAccountPages: () => accountScreens.forEach((screen) => screen.showPages(true)),
  },
}
