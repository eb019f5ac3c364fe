import { jsonOf, textOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { closeKeyboard, type Form } from '../screen/fields.ts'
import { alerts } from '../ui/alerts.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'

/** Has a link sent with which the user can choose a new password. */
export class ForgottenPassword {
  readonly form: Form | undefined
  readonly usernameFieldName: string

  /** The form holds the user name, or the e-mail address, in the field of that name. */
  constructor({ form, usernameFieldName = 'user_email' }: { form?: Form; usernameFieldName?: string }) {
    this.form = form
    this.usernameFieldName = usernameFieldName
  }

  async requestForgottenPassword(): Promise<void> {
    if (!this.form) return
    closeKeyboard()
    const user_email = this.form.getValues()[this.usernameFieldName]
    if (user_email === '') {
      alerts.alert('', 'Please enter your username / email address')
      return
    }
    const form = { user_email, appcode: settings.appcode }
    const address = `${settings.serviceURL}appUserPasswordReset.php`
    const reply = await waitingRequest(address, { form }, '')
    if (textOf(reply) === undefined) alerts.alertConnectionError(236)
    else if ((jsonOf(reply) as { status?: unknown } | null | undefined)?.status !== 'success')
      alerts.alertApiError(136)
    else alerts.alertSuccess('A password reset link has been sent to your email address')
  }
}
