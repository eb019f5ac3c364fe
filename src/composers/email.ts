import { fingerprint } from '../core/fingerprint.ts'
import { isRecord } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import { takeTurns } from '../core/person.ts'
import { jsonOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import { stringTools } from '../core/tools/string.ts'
import type { Item } from '../screen/index.ts'
import { TextField } from '../screen/fields.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { ComposerBox, messageField } from './composerBox.ts'

export interface EmailOptions {
  /** The title of the editor. */
  title?: string | undefined
  to?: string | undefined
  subject?: string | undefined
  message?: string | undefined
  /** What is attached. The service makes a document of the content. */
  data?: Attachment | undefined
  /** Sends without the editor. */
  autoSend?: boolean | string | undefined
  /** What the editor lets the user change; all of it by default. */
  editEmail?: boolean | number | string | undefined
  editSubject?: boolean | number | string | undefined
  editMessage?: boolean | number | string | undefined
  /** Tells when the pictures are in the content: the e-mail waits for them. */
  promise?: { done(step: () => void): void } | undefined
  /** Runs once it has been sent. */
  callback?: (() => void) | undefined
}

interface Attachment {
  content?: Record<string, unknown> | undefined
  type?: string | undefined
  /** "[date]" in it is replaced by today's. */
  filename?: string | undefined
  tab_id?: string | undefined
}

interface Email {
  to: string
  subject: string
  message: string
}

/** The key of the last recipient, who is offered again. */
const recipientKey = 'AF_email_to'
/** Pictures take their time on a weak line. */
const patience = 90_000

let editor: ComposerBox | undefined

/** E-mails that the builder's service sends. */
export const emailComposer = {
  /** Lets the user edit an e-mail, or sends it at once. */
  async compose(given: EmailOptions): Promise<void> {
    const options = {
      ...(Object.fromEntries(Object.entries(given).filter(([, value]) => value != null)) as EmailOptions),
      data: given.data && { ...given.data, filename: withDate(given.data.filename) },
    }
    const { autoSend = false, editEmail = true, editSubject = true, editMessage = true } = options
    takeTurns('AF_email_user', [recipientKey], String(userSession.getUserId()))
    const isEdited = [editEmail, editSubject, editMessage].some(Boolean)
    if (isEdited && (autoSend === false || autoSend === 'false')) emailComposer.showEditor(options)
    else await emailComposer.send(options)
  },

  showEditor(options: EmailOptions): void {
    const { title = 'Send Email', editEmail = true, editSubject = true, editMessage = true } = options
    const first = emailOf(options)
    first.to ||= local.getItem(recipientKey) ?? ''
    const fileName = options.data?.filename
    const items: (Item | false | undefined | 0 | '')[] = [
      editEmail &&
        new TextField({
          name: 'to',
          label: 'To',
          type: 'email',
          value: first.to,
          placeholder: 'name@example.com',
        }),
      editSubject && new TextField({ name: 'subject', label: 'Subject', value: first.subject }),
      editMessage && messageField({ name: 'message', label: 'Message', value: first.message }),
      fileName && { xtype: 'component', cls: 'email_attachment', content: fileName },
    ]
    editor?.destroy()
    const box = new ComposerBox({
      title,
      items: items.filter((item) => typeof item === 'object'),
      cancel: () => box.hide({ type: 'pop', onEnd: () => box.destroy() }),
      send() {
        box.hide('pop')
        void emailComposer.send(options, { ...first, ...box.getValues() }, box)
      },
    })
    editor = box
    box.show('pop')
  },

  /** Sends what the editor gives, or else the options. The editor comes back after a failure, with all its texts. */
  async send(options: EmailOptions, email = emailOf(options), box?: ComposerBox): Promise<void> {
    const comeBack = () => void box?.show('pop')
    local.keep(recipientKey, email.to)
    if (email.to.length < 5) {
      alerts.alert('Error', 'Please supply a valid recipient email address', comeBack)
      return
    }
    await new Promise<void>((resolve) => (options.promise ? options.promise.done(resolve) : resolve()))
    const filename = options.data?.filename || 'data'
    const form = { ...options.data, filename, tab_id: tabIdOf(options), email, app_code: settings.appcode }
    const address = `${settings.serviceURL}sendEmail.php`
    const once = { key: 'email_Unanswered', content: fingerprint(JSON.stringify(form)), name: 'this e-mail' }
    const reply = await waitingRequest(address, { form, timeout: patience }, 'Sending...', once)
    if (reply.ended === 'aborted') {
      comeBack()
      return
    }
    const answer = jsonOf(reply)
    // Where there is one of the two, the other may be null or empty.
    const { success, error } = isRecord(answer) ? answer : {}
    if (reply.ended !== 'answer') alerts.alertConnectionError(240, comeBack)
    else if (error && !success) alerts.alert('Error', String(error), comeBack)
    else if (success == null || success === false) alerts.alertApiError(144, comeBack)
    else {
      box?.destroy()
      alerts.alertSuccess(String(success))
      options.callback?.()
    }
  },
}

function emailOf({ to = '', subject = '', message = '' }: EmailOptions): Email {
  return { to, subject, message }
}

function withDate(name: string | undefined): string | undefined {
  const today = String(stringTools.applyFormats(new Date(), [{ type: 'date', pattern: 'DD-MM-YY' }]))
  return name?.replace('[date]', today)
}

/** The list of further tabs counts as none. */
function tabIdOf({ data }: EmailOptions): string | undefined {
  const id = data?.tab_id ?? state.currentTab?.tab_id
  return id === 'more' ? '0' : id
}
