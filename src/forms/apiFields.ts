import { whileBlocked } from '../core/blocked.ts'
import { isRecord } from '../core/isRecord.ts'
import { jsonOf, patience, request } from '../core/request.ts'
import { SelectField } from '../screen/fields.ts'
import { alerts } from '../ui/alerts.ts'
import type { FormWidget } from './form.ts'
import type { FormField } from './formField.ts'
import { refill, shownText } from './selectData.ts'
import { typedValues } from './typedValues.ts'

/** Selects whose options come from a service. No type of field asks for this by itself: code from outside does. */
export const apiFields = {
  async reload(form: FormWidget, field: FormField): Promise<void> {
    const { api } = field.option
    if (!api) return
    const params = typedValues.resolveAll(form, api.params) || {}
    const reply = await whileBlocked(request(api.url, { form: params, timeout: patience }))
    if (reply.ended !== 'answer') {
      alerts.alertConnectionError(140)
      return
    }
    const answer = jsonOf(reply)
    if (!answer || Object.hasOwn(answer, 'error')) alerts.alertApiError(104)
    else if (field.control instanceof SelectField && Array.isArray(answer)) {
      const options = answer.filter(isRecord).map(({ name, value }) => ({
        text: String(name ?? ''),
        value: String(value ?? ''),
      }))
      const text = shownText(field.control)
      const same = options.find((option) => option.text === text)
      refill(form, field, options.length > 0 ? options : [{ text: '-', value: '' }], same?.value)
    }
  },
}
