import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { emailComposer } from './email.ts'
import { smsComposer } from './sms.ts'

/** E-mails and text messages. No tab opens them by itself: forms and patches do. */
export const feature: Feature = {
  publish() {
    publish(emailComposer)
    publish(smsComposer)
  },
}
