import type { Feature } from '../core/feature.ts'
import { publish, publishModule } from '../core/publish.ts'
import { openPayments } from './openPayments.ts'
import { payment } from './payment.ts'
import { paypal } from './paypal.ts'
import { closeSteps } from './steps.ts'

export const feature: Feature = {
  publish() {
    publish(paypal, [], { AF_paypal: 'pay' })
    publishModule('payment', payment)
  },
  onUserChange({ hasLeft }) {
    if (hasLeft) closeSteps()
    // What the new one has left here may be paid by now.
    void openPayments.check()
  },
  calls: {
    settlePayments: (once) => openPayments.settle(once),
    resumePayments: () => openPayments.resume(),
  },
}
