import { person } from '../core/person.ts'
import { settings } from '../core/settings.ts'
import { TextField } from '../screen/fields.ts'
import { Component } from '../screen/index.ts'
import { loginAjax, type UserReply } from '../services/ajax.ts'
import { userSession } from '../services/session.ts'
import { sideMenu } from '../shell/sideMenu.ts'
import { alerts } from '../ui/alerts.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { localiseText } from '../ui/localiseText.ts'
import { mask } from '../ui/mask.ts'

const WARNING =
  'warning : this is not reversible. your account & user data will be deleted within 30 days. ' +
  'the account will be immediately inaccessbile and cannot be recovered.'
const DONE = 'your account has been deactivated and associated data will be deleted within 30 days.'

export const requestAccountDeletion = {
  /** Asks the logged-in user to confirm with the password. After a failure the sheet comes back with what was typed. */
  async showConfirmation(typed = '', isWrong = false): Promise<void> {
    const screen = await fetchScreen(import('../ui/modalActionSheet.ts'))
    if (!screen) return
    const field = new TextField({
      name: 'confirm_password',
      type: 'password',
      cls: isWrong ? 'mas_content error' : 'mas_content',
      label: localiseText.getText('delete-account|label|account password', { case: 'title' }),
      value: typed,
    })
    const warning = localiseText.getText(`delete-account|text|${WARNING}`, { case: 'sentence' })
    const title = (key: string) =>
      localiseText.getText(`delete-account|${key}`, { case: 'title', escape: 'html' })
    const { changes } = person
    new screen.ModalActionSheet({
      title: title('title|confirm account deletion'),
      items: [field, new Component({ cls: 'mas_content', content: warning })],
      buttons: [{ title: title('button|delete account'), ref: 'confirm_delete' }],
      callback: (chosen, _action, sheet) => {
        // The account that it is about may have left in another window.
        if (chosen.ref !== 'confirm_delete' || changes !== person.changes) return true
        const password = field.getValue()
        if (password) {
          // Closed before the loading mask comes: the sheet's mask would take that along.
          sheet.hide()
          send(password)
        } else field.addCls('error')
        return false
      },
    })
  },
}

/** Whose request had no answer: the account may be gone, and its login with it. */
let inDoubt: string | number | null = null

function send(password: string): void {
  mask.show()
  void loginAjax.ajax({
    url: `${settings.serviceURL}user/requestAccountDeletion.php`,
    type: 'POST',
    data: { password_confirm: password },
    showMask: false,
    onComplete: () => mask.hide(),
    onSuccess: tellDone,
    onError: (reply) => {
      if (!reply) {
        inDoubt = userSession.getUserId()
        look(password)
      } else if (inDoubt === userSession.getUserId() && isLoginGone(reply)) tellDone()
      else fail(password, reply)
    },
  })
}

/** Finds out whether there still is an account. */
function look(password: string): void {
  void loginAjax.ajax({
    url: `${settings.serviceURL}user/getUserAccountDetails.php`,
    onError: (reply) => (isLoginGone(reply) ? tellDone() : fail(password, undefined)),
    onSuccess: () => fail(password, undefined),
  })
}

function isLoginGone(reply: UserReply | null | undefined): boolean {
  return reply?.error === new loginAjax.AjaxRequest().ERROR_INVALID_AUTH
}

function tellDone(): void {
  inDoubt = null
  sideMenu.logout_clear_list('yes')
  alerts.alert('Complete', text(`delete-account|text|${DONE}`))
}

function fail(password: string, reply: UserReply | null | undefined): void {
  const isWrong = reply?.error_code === 'invalid_confirmation_code'
  const number = Number(reply?.error_uid)
  const { changes } = person
  const showAgain = () => {
    if (changes === person.changes) void requestAccountDeletion.showConfirmation(password, isWrong)
  }
  if (!isWrong) alerts.alertApiError(number, showAgain)
  else {
    const title = localiseText.getText('alert|title|invalid request', { case: 'title' })
    alerts.alertError(
      title,
      text('alert|text|incorrect details provided. please try again.'),
      number,
      showAgain,
    )
  }
}

function text(key: string): string {
  return localiseText.getText(key, { case: 'sentence', escape: 'html' })
}
