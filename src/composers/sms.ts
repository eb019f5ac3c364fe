import { phone, type SmsPlugin } from '../bridge/phone.ts'
import type { Item } from '../screen/index.ts'
import { TextField } from '../screen/fields.ts'
import { helpers } from '../services/helpers.ts'
import { alerts } from '../ui/alerts.ts'
import { ComposerBox, messageField } from './composerBox.ts'

interface Sms {
  /** Several are separated by ",". */
  numbers?: string | undefined
  message?: string | false | undefined
}

export interface SmsOptions {
  /** Goes at once. */
  send?: Sms | false | undefined
  /** Goes when the user has looked at it. */
  editor?: (Sms & { title?: string | undefined }) | false | undefined
  /** Gets the phone's result of every sending: 0 cancelled, 1 sent, 2 failed, 3 not sent. */
  callback?: ((result: number) => void) | undefined
}

const sent = 1

/**
 * Text messages from the phone: by its own composer, where the user confirms them, or else by one of ours and the phone's
 * sender.
 *
 *     new smsComposer.TextMessage({ editor: { numbers: '07700900000', message: 'See you at 8' } })
 */
class TextMessage {
  readonly options: SmsOptions
  private readonly composer: SmsPlugin | undefined
  private readonly sender: SmsPlugin | undefined

  constructor(options: SmsOptions = {}) {
    this.options = options
    const { smsComposer: composer, smsSender } = phone()?.plugins ?? {}
    this.composer = composer
    this.sender = composer ?? smsSender
    if (options.send) this.send(options.send)
    else if (options.editor && composer) this.send(options.editor)
    else if (options.editor) this.showEditor(options.editor)
  }

  /** A negative number says why it was refused: no message at all, no recipient, an empty message. */
  send({ numbers = '', message }: Sms): -1 | -2 | -3 | undefined {
    if (helpers.simulatorWarning(() => this.closeEditor())) return undefined
    if (message === undefined || message === false) return -1
    if (!this.composer && !numbers) return refuse('One or more recipients are required.', -2)
    if (!message) return refuse('The message cannot be empty', -3)
    if (this.sender) this.sender.send(numbers, message, (result) => this.ended(result))
    else alerts.alert('SMS not sent', 'This device can not send messages from here.')
    return undefined
  }

  showEditor({ numbers, message, title = 'Send SMS' }: Sms & { title?: string | undefined }): void {
    const items: Item[] = []
    if (numbers !== undefined)
      items.push(new TextField({ name: 'numbers', label: 'To', type: 'tel', value: numbers }))
    if (typeof message === 'string')
      items.push(messageField({ name: 'message', label: 'Message', value: message }))
    if (smsComposer.editor) smsComposer.editor.destroy()
    const editor = new ComposerBox({
      title,
      items,
      cancel: () => this.closeEditor(),
      send: () => void this.send(editor.getValues()),
    })
    smsComposer.editor = editor
    editor.show('pop')
  }

  closeEditor(): void {
    if (smsComposer.editor) smsComposer.editor.hide('pop')
  }

  private ended(result: number): void {
    if (result === sent) {
      this.closeEditor()
      alerts.alertSuccess('Message Sent')
    }
    this.options.callback?.(result)
  }
}

function refuse<Code>(reason: string, code: Code): Code {
  alerts.alert('SMS not sent', reason)
  return code
}

/** What makes text messages. */
export const smsComposer = {
  TextMessage,
  compose: (options?: SmsOptions) => new smsComposer.TextMessage(options),
  /** The editor that was opened last. */
  editor: false as ComposerBox | false,
}
