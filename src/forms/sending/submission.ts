import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { request, type Reply } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { helpers } from '../../services/helpers.ts'
import { userSession } from '../../services/session.ts'
import { alerts } from '../../ui/alerts.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import { photos } from '../photos.ts'
import type { FormWidget } from '../form.ts'
import type { FormValues } from '../types.ts'
import type { FormReply } from '../valueTypes.ts'

/** Pictures take their time on a weak line. */
const patience = 90_000

/** How a form's data leave the device. */
export const submission = {
  /**
   * Sends the form to the builder's service, or hands it to the function that its maker gave. With `silent` the user
   * hears nothing of it.
   */
  async send(form: FormWidget, { silent = false } = {}): Promise<void> {
    const data = await dataOf(form)
    const { submitFn } = form.options
    if (submitFn) {
      await submitFn(data, form)
      return
    }
    const address = addressFor(form)
    if (!address || !form.isValid()) return
    const options = { form: data, timeout: patience }
    const reply = await (silent
      ? request(address, options)
      : waitingRequest(address, options, 'Please wait...'))
    const answer = 'text' in reply ? readAnswer(reply.text) : undefined
    if (!silent) tell(form, reply, answer)
    if (reply.ended === 'answer' && answer) form.options.submitSuccessFn?.(data, answer)
  },
}

async function dataOf(form: FormWidget): Promise<FormValues> {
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
  return data
}

function addressFor(form: FormWidget): string | undefined {
  const tabId = form.tab?.tab_id ?? (form.parent as { tab?: { tab_id?: string } } | undefined)?.tab?.tab_id
  if (!tabId) return undefined
  return `${settings.serviceURL}sendForm.php?appcode=${settings.appcode}&tab_id=${tabId}`
}

/** The service may also answer in plain text, which counts as a good answer. */
function tell(form: FormWidget, reply: Reply, answer: FormReply | undefined): void {
  if (!('text' in reply)) alerts.alertConnectionError()
  else if (answer) showAnswer(form, answer, reply.ended === 'answer')
  else if (reply.ended === 'answer') {
    if (reply.text) alerts.alertSuccess('Submitted.')
  } else if (reply.text.trim()) alerts.alert('Error', reply.text)
  else alerts.alertApiError()
}

function showAnswer(form: FormWidget, answer: FormReply, isTaken: boolean): void {
  const { form_submit_status: status, form_submit_message: message, form_submit_icon: path } = answer
  new alerts.MessageBox({
    title: isTaken ? status.charAt(0).toUpperCase() + status.slice(1) : status,
    message,
    iconCls: helpers.getIconClsByPath({ type: 'forMessageBox', path }),
    callback: () => {
      if (isTaken && status.toLowerCase() === 'success' && !form.parent) form.reset()
    },
  })
}

/** The service answers with a list that has one record. */
function readAnswer(text: string): FormReply | undefined {
  const list = readJson(text)
  const answer: unknown = Array.isArray(list) ? list[0] : undefined
  return isRecord(answer) && typeof answer.form_submit_status === 'string'
    ? (answer as unknown as FormReply)
    : undefined
}
