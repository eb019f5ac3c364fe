import { phone } from '../bridge/phone.ts'
import { local } from '../core/local.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { mask } from '../ui/mask.ts'

export interface ExternalLoginResult {
  success: boolean
  userId?: string | number | undefined
  userSessionToken?: string | undefined
  errorMessage?: string
}

type ExternalLoginCallback = (result: ExternalLoginResult) => void

interface ExternalLoginOptions {
  /** The outside service: "apple_sign_in". */
  type?: string
  /** The user signs in to this app for the first time. */
  isRegistration?: boolean
  /** Who it is there. */
  externalId?: string
  email?: string
  firstname?: string
  lastname?: string
  /** The outside service's proof. */
  authData?: Record<string, string | undefined>
  externalLoginCallback: ExternalLoginCallback
  showMask?: boolean
}

/** Has the server register or recognise a user whom an outside service has signed in. */
class ExternalLogin {
  async authExternalLoginWithCms(options: ExternalLoginOptions): Promise<void> {
    const { externalLoginCallback, showMask = true, ...given } = options
    const form = {
      appcode: settings.appcode,
      type: '',
      isRegistration: false,
      externalId: '',
      email: '',
      firstname: '',
      lastname: '',
      ...given,
    }
    if (showMask) mask.show()
    const address = `${settings.serviceURL}login/authExternalLogin.php`
    const reply = jsonOf(await request(address, { form, timeout: patience }))
    if (showMask) mask.hide()
    const { success, userId, userSessionToken } = (reply ?? {}) as Partial<ExternalLoginResult>
    if (success === true) externalLoginCallback({ success, userId, userSessionToken })
    else {
      const errorMessage = 'Could not complete the login at this time, please try again later.'
      externalLoginCallback({ success: false, errorMessage })
    }
  }
}

/** Signing in with the user's Apple account. */
class LoginWithApple {
  /** Switched off: no login screen offers it. */
  isAvailable(): boolean {
    return false
  }

  login({ externalLoginCallback }: { externalLoginCallback: ExternalLoginCallback }): void {
    const refuse = () => externalLoginCallback({ success: false })
    const plugin = phone()?.plugins.signInWithApple
    if (!plugin) {
      refuse()
      return
    }
    const [fullName, email] = [0, 1]
    plugin.signin(
      { requestedScopes: [fullName, email] },
      (reply) =>
        void externalLogins.externalLogin.authExternalLoginWithCms({
          type: 'apple_sign_in',
          isRegistration: Boolean(reply.email),
          externalId: reply.user,
          email: remembered('email', reply.email),
          firstname: remembered('firstname', reply.fullName?.givenName),
          lastname: remembered('lastname', reply.fullName?.familyName),
          authData: { authorizationCode: reply.authorizationCode, identityToken: reply.identityToken },
          externalLoginCallback,
        }),
      refuse,
    )
  }

  logout(): void {}
}

export const externalLogins = {
  ExternalLogin,
  externalLogin: new ExternalLogin(),
  LoginWithApple,
  loginWithApple: new LoginWithApple(),
}

/** Apple tells name and address only once. */
function remembered(name: string, value: string | undefined): string {
  if (value) local.keep(`loginWithApple-${name}`, value)
  return value || (local.getItem(`loginWithApple-${name}`) ?? '')
}
