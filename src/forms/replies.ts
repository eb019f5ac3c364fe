import { calls } from '../core/calls.ts'
import { isRecord } from '../core/isRecord.ts'
import { ExpressionEvaluator } from '../core/evaluator.ts'
import { own } from '../core/own.ts'
import { hasError } from '../core/request.ts'
import { objectTools } from '../core/tools/object.ts'
import { alerts } from '../ui/alerts.ts'
import { withCode } from '../ui/withCode.ts'
import { typedValues, type ValueForm } from './typedValues.ts'
import type { ApiDescriptor, ReplyAction, ReplyRules } from './valueTypes.ts'

const unknownFailure = 'Your request could not be completed, please try again later.'

/** Reads the replies of services that the app's configuration describes. */
export const replies = {
  /**
   * The data of a good reply; "error" when the reply was bad and the user knows it; false when it says nothing at all,
   * which the caller reports.
   */
  read(form: ValueForm, reply: unknown, api: ApiDescriptor): unknown {
    if (typeof reply !== 'object' || reply === null) return false
    const rules = api.response
    if (!rules) return reply
    if (Object.keys(reply).length === 0) return false
    if (!isGood(reply, rules)) {
      if (!rules.error || !replies.act(form, rules.error, reply))
        alerts.alert('Error', failureOf(reply, rules))
      return 'error'
    }
    const whole = structuredClone(reply)
    const data = rules.path ? objectTools.evalPath(reply, rules.path) : reply
    lookUp(data, whole, rules.lookups)
    for (const path of rules.store ?? []) form.apiStore[path] = objectTools.evalPath(whole, path, true)
    return data
  },

  /** Shows the message of a rule and does what follows it. False when there was nothing to show. */
  act(form: ValueForm, { message, action }: ReplyAction, responseData: unknown): boolean {
    if (!message) return false
    const sources = typedValues.sources(form, responseData)
    const resolve = (name: 'short' | 'full') => {
      const typed = message[name]
      return typed ? typedValues.resolve(form, typed, sources) : undefined
    }
    const [short, full] = [resolve('short'), resolve('full')]
    const text = short && typeof short === 'string' ? short : message.text
    const follow = () => {
      if (action !== 'messageCentre' || typeof full !== 'string' || !full) return
      const message = { message_body: full, message_type: 'adminMessage' }
      withCode('messageCentre', () => calls.messageCentre_addMessage?.({ message, showTab: true }))
    }
    if (message.title && text) {
      alerts.alert(message.title, text, follow)
      return true
    }
    follow()
    return false
  },
}

function isGood(reply: object, { success }: ReplyRules): boolean {
  if (success) {
    const value = objectTools.evalPath(reply, success.path, true)
    // A miss gives false as well, but only when strict.
    const isThere = value !== false || objectTools.evalPath(reply, success.path) === false
    return isThere && ExpressionEvaluator.evaluate(success.condition, { value }) === true
  }
  if (!hasError(reply)) return true
  const message = messageOf(reply)
  if (message) alerts.alertError('Error', message, 104)
  else alerts.alertApiError(100)
  return false
}

function failureOf(reply: object, rules: ReplyRules): string {
  const message = rules.error || !Object.hasOwn(reply, 'error') ? undefined : messageOf(reply)
  return message ?? unknownFailure
}

function messageOf(reply: object): string | undefined {
  return isRecord(reply) && reply.message ? String(reply.message) : undefined
}

function lookUp(data: unknown, whole: unknown, lookups: ReplyRules['lookups'] = []): void {
  const records = (Array.isArray(data) ? data : [data]).filter(isRecord)
  for (const { fromPath, property, toPath } of lookups) {
    for (const record of records) {
      const key = property === undefined ? false : objectTools.evalPath(record, property, true)
      const source = objectTools.evalPath(whole, fromPath, true)
      record[toPath] = key === false ? source : (own(source as Record<string, unknown>, String(key)) ?? false)
    }
  }
}
