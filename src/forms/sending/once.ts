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

/** Tells texts apart without keeping what somebody has written. */
function fingerprint(text: string): string {
  let [first, second] = [0x811c9dc5, 0x1b873593]
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at)
    first = Math.imul(first ^ code, 0x01000193)
    second = Math.imul(second + code, 0x85ebca6b) ^ (second >>> 13)
  }
  return [first, second].map((part) => (part >>> 0).toString(36)).join('-')
}
