import { fingerprint } from '../../core/fingerprint.ts'
import type { Once } from '../../ui/unanswered.ts'
import type { FormWidget } from '../form.ts'

/** A form whose answer got lost may have arrived: the same values are sent again only if the user wants it. */
export function onceFor(form: FormWidget, address: string, isAnswer?: Once['isAnswer']): Once {
  const { __parent, ...values } = form.getData()
  return {
    key: 'form_Unanswered',
    content: fingerprint(address + JSON.stringify(values)),
    name: 'this form',
    ...(isAnswer && { isAnswer }),
  }
}
