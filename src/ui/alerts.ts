import { platformInfo } from '../core/platformInfo.ts'
import { settings } from '../core/settings.ts'
import { Button } from '../screen/button.ts'
import { Form, TextField } from '../screen/fields.ts'
import { messageBox, type BoxButton, type MessageBox as ScreenBox } from '../screen/messageBox.ts'
import { pageMask } from '../screen/pageMask.ts'
import { localiseText } from './localiseText.ts'
import { feedHtml } from './ownerHtml.ts'

export interface MessageBoxOptions {
  title?: string | null | undefined
  /** May hold simple markup, such as line breaks. */
  message?: string | null | undefined
  buttons?: readonly BoxButton[] | undefined
  /** Gets the `itemId` of the button, once the box has closed. */
  callback?: ((itemId: string) => void) | undefined
  cls?: string | undefined
  iconCls?: string | undefined
  width?: number | undefined
}

/** A modal message with a row of buttons. It shows at once. */
class MessageBox {
  static B_OK: BoxButton = { text: 'OK', itemId: 'ok' }
  static B_CANCEL: BoxButton = { text: 'Cancel', itemId: 'cancel' }
  static OKCANCEL: readonly BoxButton[] = [MessageBox.B_CANCEL, MessageBox.B_OK]

  title: string | null
  message: string | null
  buttons: readonly BoxButton[]
  callback: (itemId: string) => void
  /** The box on the screen, once shown. */
  messageBox: ScreenBox | null = null
  options: MessageBoxOptions

  constructor(options: MessageBoxOptions = {}) {
    this.title = options.title ?? null
    this.message = options.message ?? null
    this.buttons = options.buttons ?? [alerts.MessageBox.B_OK]
    this.callback = options.callback ?? (() => {})
    this.options = options
    this.show()
  }

  /** Opens a new box each time. */
  show(): void {
    const { cls, iconCls, width } = this.options
    this.messageBox = messageBox.show({
      title: this.title,
      message: this.message && feedHtml(this.message),
      buttons: this.buttons,
      callback: (itemId) => this.callback(itemId),
      cls,
      iconCls,
      width,
    })
  }

  /** Writes the common buttons, and those of every prompt, in the app's language. */
  static applyStrings(): void {
    const text = localiseText.getText('alert|button|ok', { case: 'upper' })
    const cancel = localiseText.getText('alert|button|cancel', { case: 'title' })
    MessageBox.B_OK = { text, itemId: 'ok' }
    MessageBox.B_CANCEL = { text: cancel, itemId: 'cancel' }
    MessageBox.OKCANCEL = [MessageBox.B_CANCEL, MessageBox.B_OK]
    messageBox.okCancel = MessageBox.OKCANCEL
  }
}

interface ModalInputOptions {
  label?: string | undefined
  xtype?: 'numberfield' | 'textfield' | undefined
  value?: string | number | undefined
  /** Reads "input1" from the form's values, and hides the form or leaves it open. */
  callback?: ((form: Form, field: TextField) => void) | undefined
}

const title = localiseText.from('alert|title', { case: 'title' })

/**
 * How the app tells people of failures and outcomes.
 *
 *     const reply = await request(address)
 *     if (reply.ended !== 'answer') alerts.alertConnectionError()
 *     else alerts.alertSuccess('Your table is booked.', () => closePage(page))
 */
export const alerts = {
  MessageBox,

  /** In screenshot mode nothing shows, and the callback is never called. */
  alert(title?: string | null, message?: string | null, callback?: () => void): MessageBox | null {
    if (settings.IS_SCREENSHOTS_APP) {
      console.log('alert suppressed:', title, message)
      return null
    }
    return new alerts.MessageBox({ title, message, callback })
  },

  /** After something that the user has done. */
  alertSuccess(message: string, callback?: () => void): MessageBox {
    return new alerts.MessageBox({ title: title('success'), message, callback })
  },

  /** Something that the user should know. */
  alertNotice(message: string, callback?: () => void): MessageBox {
    return new alerts.MessageBox({ title: title('notice'), message, callback })
  },

  /** A friendly refusal, or an empty result. */
  alertSorry(message: string, callback?: () => void): MessageBox {
    return new alerts.MessageBox({ title: title('sorry'), message, callback })
  },

  /** The number names the place in the code, so that a user's report does too. */
  alertError(
    title: string | null,
    message: string,
    errorUid?: number | string | null,
    callback?: () => void,
  ): MessageBox {
    const isNumbered = Boolean(Number(errorUid))
    return new alerts.MessageBox({
      title,
      message: isNumbered ? `${message} [${errorUid}]` : message,
      callback,
    })
  },

  /** For what most likely is a missing connection. Each place in the code has a number of its own. */
  alertConnectionError(errorUid?: number | string | null, callback?: () => void): MessageBox {
    const message = localiseText.getText(
      'alert|text|could not complete your request. please check your connection and try again.',
      { case: 'sentence' },
    )
    return alerts.alertError(title('connection error'), message, errorUid, callback)
  },

  /** For an answer that lacks what it should have. Numbered like the connection errors, but apart from them. */
  alertApiError(errorUid?: number | string | null, callback?: () => void): MessageBox {
    const message = localiseText.getText(
      'alert|text|sorry, there was a problem completing your request. please try again.',
      { case: 'sentence' },
    )
    return alerts.alertError(title('request error'), message, errorUid, callback)
  },

  /**
   * Called right after the alert of a notification. That may stand behind the in-app browser, where its mask would block
   * the app while nobody can see why.
   */
  alert_notification_removeMask(): void {
    if (!platformInfo.isNative()) return
    setTimeout(() => pageMask.hide())
  },

  /** A small form with one field. */
  modalInput({ label = '', xtype = 'numberfield', value = '', callback }: ModalInputOptions): void {
    const field = new TextField({
      name: 'input1',
      label,
      value: String(value),
      type: xtype === 'textfield' ? 'text' : 'number',
    })
    const done = () => {
      if (form.check()) callback?.(form, field)
    }
    const form = new Form({
      cls: 'vl-panel-floating single_input_form',
      floating: true,
      modal: true,
      width: 300,
      label,
      items: [field, new Button({ text: 'Done', cls: 'button trim-bottom', handler: done })],
    })
    form.on('show', () => field.focus())
    form.on('submit', done)
    form.show('pop')
  },
}

/** Keeps the buttons in the app's language, which is known later. */
export function startAlerts(): void {
  alerts.MessageBox.applyStrings()
  localiseText.events.on('update', () => alerts.MessageBox.applyStrings())
}
