import { jsonOf } from '../../core/request.ts'
import { state } from '../../core/state.ts'
import { alerts } from '../../ui/alerts.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { photos } from '../photos.ts'
import { replies } from '../replies.ts'
import { typedValues } from '../typedValues.ts'
import { onceFor } from './once.ts'
import { required } from './required.ts'
import { submission } from './submission.ts'

/** Sends a form's values to a service that its button names. */
export const apiSubmission = {
  /** The business gets the form as well, once the service has taken it. */
  async send(form: FormWidget, { option: { api } }: Pick<FormField, 'option'>): Promise<void> {
    if (!api || !required.isComplete(form)) return
    const values = typedValues.resolveAll(form, api.params) || {}
    await photos.putInto(values)
    const reply = await waitingRequest(api.url, { form: values }, 'Please wait...', onceFor(form, api.url))
    if (reply.ended === 'aborted') return
    if (reply.ended !== 'answer') {
      alerts.alertConnectionError(144)
      return
    }
    const data = replies.read(form, jsonOf(reply), api)
    if (data === 'error') return
    if (data === false) {
      alerts.alertApiError(108)
      return
    }
    const { success } = api.response ?? {}
    const full = state.messageCentre_is_in_app && success?.action === 'messageCentre' && success.message?.full
    const text = full && typedValues.resolve(form, full, typedValues.sources(form, data))
    const isTold = success && (replies.act(form, success, data) || (text && typeof text === 'string'))
    // A rule may say no more than which replies are good: who hears nothing would send it again.
    if (!isTold) alerts.alertSuccess('Submitted.')
    await submission.send(form, { silent: true })
  },
}
