import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { request, type Reply } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { userSession } from '../../services/session.ts'
import { alerts } from '../../ui/alerts.ts'
import { mask } from '../../ui/mask.ts'
import { photos } from '../photos.ts'
import type { FormWidget } from '../form.ts'
import type { FormValues } from '../types.ts'
import type { FormReply } from '../valueTypes.ts'

/** How a form's data leave the device. */
export const submission = {
  /** Sends the form to the builder's service, or hands it to the function that its maker gave. */
  async send(form: FormWidget): Promise<void> {
    const { __parent, ...values } = form.getData()
    const data: FormValues = {
      ...values,
      user_id: userSession.getUserId() ?? '',
      device_token: state.device_token,
      device_uuid: state.device_uuid,
      tab_id: form.tab?.tab_id,
      appcode: settings.appcode,
    }
    await photos.putInto(data, form.pictures)
    const { submitFn } = form.options
    if (submitFn) {
      await submitFn(data, form)
      return
    }
    const address = addressFor(form)
    if (!address || !form.isValid()) return
    mask.show({ msg: 'Please wait...' })
    const reply = await request(address, { form: data })
    mask.hide()
    tell(form, data, reply)
  },
}

function addressFor(form: FormWidget): string | undefined {
  const tabId = form.tab?.tab_id ?? (form.parent as { tab?: { tab_id?: string } } | undefined)?.tab?.tab_id
  if (!tabId) return undefined
  return `${settings.serviceURL}sendForm.php?appcode=${settings.appcode}&tab_id=${tabId}`
}

function tell(form: FormWidget, data: FormValues, reply: Reply): void {
  if (!('text' in reply)) {
    alerts.alertConnectionError()
    return
  }
  const answer = readAnswer(reply.text)
  if (reply.ended === 'error') {
    alerts.alert(answer?.form_submit_status ?? 'Error', answer?.form_submit_message ?? reply.text)
  } else if (answer) {
    const status = answer.form_submit_status
    const title = status.charAt(0).toUpperCase() + status.slice(1)
    alerts.alert(title, answer.form_submit_message, () => {
      if (status.toLowerCase() === 'success' && !form.parent) form.reset()
    })
    form.options.submitSuccessFn?.(data, answer)
  } else if (reply.text) alerts.alertSuccess('Submitted.')
}

/** The service answers with a list that has one record. */
function readAnswer(text: string): FormReply | undefined {
  const list = readJson(text)
  const answer: unknown = Array.isArray(list) ? list[0] : undefined
  return isRecord(answer) && typeof answer.form_submit_status === 'string'
    ? (answer as unknown as FormReply)
    : undefined
}
