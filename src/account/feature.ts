import './account.css'
import type { Feature } from '../core/feature.ts'
import { lock } from '../shell/lock.ts'
import { facebookLogin } from './facebook.ts'
import { intro } from './introAuth.ts'
import { login } from './loginWidget.ts'
import { followOtherTabs } from './otherTabs.ts'
import { publishNames } from './names.ts'
import { tabLogin } from './tabLogin.ts'

export const feature: Feature = {
  publish: publishNames,
  restore: followOtherTabs,
  onUserChange: () => lock.closeLeftOpen(),
  calls: {
    introAuth: (options) => new intro.IntroAuth(options),
    openTabLogin: (tab, type, position) => void tabLogin.open(tab, type, position),
    addLogoutButton: () => login.LoginWidget.addLogoutButton(),
    startFacebook: () => facebookLogin.facebook.init(),
  },
}
