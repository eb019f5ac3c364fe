import { leave } from '../core/leave.ts'
import { simulatorWarning } from './simulator.ts'
import { state } from '../core/state.ts'

export interface MailOptions {
  /** The business's address by default. */
  email?: string | null | undefined
  subject?: string | null | undefined
  /** Where the tap came from, as the simulator's warning counts it. */
  origin?: number | undefined
}

export const link = {
  /** Opens the phone's mail program, unless the preview simulator stops it. */
  mailto(options: MailOptions = {}): void {
    const { origin = simulatorWarning.MAIL_TO } = options
    const email = options.email || state.json_AboutInfo?.about_email || ''
    if (simulatorWarning.show({ origin })) return
    // Only what would end or spoil the subject is encoded: content may hold subjects that are encoded already.
    const subject = (options.subject ?? '').replace(/[&#\r\n]|%(?![\da-f]{2})/gi, encodeURIComponent)
    // A content link may bring its own subject.
    if (!email.includes('?')) leave.go(`mailto:${email}?subject=${subject}`)
    else leave.go(`mailto:${email}${subject && `&subject=${subject}`}`)
  },
}
