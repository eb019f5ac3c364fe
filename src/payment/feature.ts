import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { payment } from './payment.ts'
import { paypal } from './paypal.ts'

export const feature: Feature = {
  publish() {
    publish(paypal)
    publishModule('payment', payment)
  },
}
