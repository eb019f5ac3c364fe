import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { emailComposer } from './email.ts'
import { smsComposer } from './sms.ts'

/** E-mails and text messages. No tab opens them by itself: forms and patches do. */
export const feature: Feature = {
  publish() {
    publish(emailComposer, [], {
      AF_email: 'compose',
      AF_email_showEditor: 'showEditor',
      AF_email_send: 'send',
    })
    publish(smsComposer, [], { AH_sms: 'TextMessage', AF_sms: 'compose', AH_sms_editor: 'editor' })
  },
}
