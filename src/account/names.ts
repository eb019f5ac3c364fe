import { publish, publishModule } from '../core/publish.ts'
import { requestAccountDeletion } from './accountDeletion.ts'
import { externalLogins } from './externalLogin.ts'
import { facebookLogin, facebookPage } from './facebook.ts'
import { ForgottenPassword } from './forgottenPassword.ts'
import { intro } from './introAuth.ts'
import { login } from './loginWidget.ts'
import { tabLogin } from './tabLogin.ts'

export function publishNames(): void {
  publish(login)
  publish(tabLogin)
  publish(facebookPage)
  publishModule('', intro)
  publishModule('ajax', { ForgottenPassword })
  publishModule('login', externalLogins)
  publishModule('user', { requestAccountDeletion })
  publishModule('webapp', facebookLogin)
}
