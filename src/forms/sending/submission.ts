import { deviceId } from '../../core/device.ts'
import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { hasError, request, textOf, type Reply } from '../../core/request.ts'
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
import { onceFor } from './once.ts'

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
      : waitingRequest(address, options, 'Please wait...', onceFor(form, address, isAnswer)))
    if (reply.ended === 'aborted') return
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
    device_uuid: deviceId(),
    tab_id: form.tab?.tab_id,
    appcode: settings.appcode,
  }
  await photos.putInto(data)
  return data
}

function addressFor(form: FormWidget): string | undefined {
  const tabId = form.tab?.tab_id ?? (form.parent as { tab?: { tab_id?: string } } | undefined)?.tab?.tab_id
  if (!tabId) return undefined
  return `${settings.serviceURL}sendForm.php?appcode=${settings.appcode}&tab_id=${tabId}`
}

/** The service may also answer in plain text, which counts as a good answer. A web page comes from somebody else. */
function tell(form: FormWidget, reply: Reply, answer: FormReply | undefined): void {
  const isTaken = reply.ended === 'answer'
  const text = 'text' in reply ? textOf({ ...reply, ended: 'answer' }) : undefined
  if (answer) showAnswer(form, answer, isTaken)
  else if (text === undefined) alerts.alertConnectionError()
  else if (isTaken && hasError(recordIn(text))) alerts.alertApiError()
  else if (isTaken) {
    if (text) alerts.alertSuccess('Submitted.')
  } else if (text.trim()) alerts.alert('Error', text)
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

/** A failure may bring an answer, too. */
function isAnswer(reply: Reply): boolean {
  return textOf(reply) !== undefined || ('text' in reply && readAnswer(reply.text) !== undefined)
}

function readAnswer(text: string): FormReply | undefined {
  const answer = recordIn(text)
  return isRecord(answer) && typeof answer.form_submit_status === 'string'
    ? (answer as unknown as FormReply)
    : undefined
}

/** The service answers with a list that has one record. A refusal may come without the list. */
function recordIn(text: string): unknown {
  const answer = readJson(text)
  return Array.isArray(answer) ? answer[0] : answer
}
