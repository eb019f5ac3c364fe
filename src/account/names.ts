import { publish, publishModule } from '../core/publish.ts'
import { addOlderNames, moveMembers, moveMethods } from '../core/publishedMethods.ts'
import { logoutEntry } from '../shell/logoutEntry.ts'
import { requestAccountDeletion } from './accountDeletion.ts'
import { externalLogins } from './externalLogin.ts'
import { facebookLogin, facebookPage } from './facebook.ts'
import { ForgottenPassword } from './forgottenPassword.ts'
import { intro, IntroAuth } from './introAuth.ts'
import { login, LoginWidget } from './loginWidget.ts'
import { tabLogin } from './tabLogin.ts'

export function publishNames(): void {
  moveMethods(LoginWidget, {
    _getLoginFormStructure: 'form',
    _shouldShowLoginWithApple: 'takesApple',
    _loginForm_submit: 'submit',
    _loginForm_forgottenPassword: 'askForPassword',
    _didSubmitRegistrationForm: 'registered',
    _facebookLoginCallback: 'facebookAnswered',
    _externalLoginCallback: 'serviceAnswered',
    _loginSuccess: 'loggedIn',
  })
  moveMembers(logoutEntry, LoginWidget, { logoutTabPanel: 'card', logoutTabMoreConfig: 'row' })
  addOlderNames(LoginWidget, { _showNativeLogin: 'showNativeLogin' })
  moveMethods(IntroAuth, {
    _afterVerification: 'verified',
    _runCallbacks: 'runCallbacks',
    _getSlideMask: 'slideFoot',
  })
  publish(login)
  publish(tabLogin, [], { login_panelWithAPI: 'open' })
  publish(facebookPage)
  publishModule('', intro)
  publishModule('ajax', { ForgottenPassword })
  publishModule('login', externalLogins)
  publishModule('user', { requestAccountDeletion })
  publishModule('webapp', facebookLogin)
}
