import { local } from '../../core/local.ts'
import { firstRecordOf } from '../../core/request.ts'
import { ownAppcode, settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { closeKeyboard } from '../../screen/fields.ts'
import { alerts } from '../../ui/alerts.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { switching, type AppAuthResult } from './switching.ts'
import { switcherTab } from './switcherTab.ts'

/** Time in ms until the keyboard comes for the password of the sample app. */
const focusPause = 1000

interface NameLogin {
  username: string
  password: string
  appcode: string
  deviceid: string | null
}

/** The logins that open another app of the builder. */
export const logins = {
  /** Logs in with what stands in the form, or with an appcode instead of a name. */
  async onAppload(code?: string, codePassword = ''): Promise<void> {
    closeKeyboard()
    const { AppCode, Password } = switcherTab.app_change_panel?.getValues() ?? {}
    const { appcode } = settings
    const deviceid = local.getItem('deviceToken')
    const login =
      code === undefined
        ? { username: String(AppCode ?? ''), password: String(Password ?? '') }
        : { username: code, password: codePassword }
    await logins.openOtherApp(ownAppcode, { ...login, appcode, deviceid })
  },

  /** `appcode` is the app to which the user comes back from the other one. */
  async openOtherApp(appcode: string, login: NameLogin): Promise<void> {
    const result = await send(login)
    if (!result) alerts.alertConnectionError()
    else if (result.auth_status === 'success') switching.openAppSelector(result, appcode)
    else if (result.auth_status === 'appcodepass') switching.openPlainApp(result, appcode)
    else refuse()
  },

  /** Logs the owner in with a token that works once. */
  async sessionLogin(appcode: string, token: string): Promise<void> {
    closeKeyboard()
    if (appcode === 'basicapp') {
      switcherTab.app_change_panel?.setValues({ AppCode: appcode })
      setTimeout(() => switcherTab.app_change_panel?.getField('Password')?.focus(), focusPause)
      return
    }
    const deviceid = state.device_token
    const result = await send({ action: 'session', appcode, token, deviceid })
    if (!result) {
      alerts.alert('Invalid login session!')
      return
    }
    local.keep('admin_appcode', '')
    if (result.auth_status === 'success') switching.loadCrmApp(result)
    else refuse()
  },
}

/** Undefined without an answer. */
async function send(form: object): Promise<AppAuthResult | undefined> {
  const address = `${settings.serviceURL}getAppAuth.php`
  return firstRecordOf(await waitingRequest(address, { form: { ...form } }, ''))
}

function refuse(): void {
  alerts.alert('Invalid credentials!')
  closeKeyboard()
}
