import './account.css'
import type { Feature } from '../core/feature.ts'
import { facebookLogin } from './facebook.ts'
import { intro } from './introAuth.ts'
import { login } from './loginWidget.ts'
import { followOtherTabs } from './otherTabs.ts'
import { publishNames } from './names.ts'

export const feature: Feature = {
  publish: publishNames,
  restore: followOtherTabs,
  calls: {
    introAuth: (options) => new intro.IntroAuth(options),
    logoutTabPanel: () => login.LoginWidget.logoutTabPanel(),
    logoutTabMoreConfig: () => login.LoginWidget.logoutTabMoreConfig(),
    addLogoutButton: () => login.LoginWidget.addLogoutButton(),
    startFacebook: () => facebookLogin.facebook.init(),
  },
}
