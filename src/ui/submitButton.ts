import { errors } from '../core/errors.ts'
import { Button } from '../screen/button.ts'
import type { Form } from '../screen/fields.ts'
import { button } from './button.ts'

interface SubmitOptions {
  text: string
  /** Runs until the answer is there; tells the user what became of it. */
  send: () => Promise<unknown>
  /** Its fields must be right first. Enter in one of them sends it, too. */
  form?: Form | undefined
}

/**
 * The button at the end of a form. While it sends it takes no further taps.
 *
 *     form.add(submitButton({ text: 'Book', form, send: () => book(form.getValues()) }))
 */
export function submitButton({ text, send, form }: SubmitOptions): Button {
  let isSending = false
  const submit = async () => {
    if (isSending || form?.check() === false) return
    setSending(true)
    try {
      await send()
    } catch (error) {
      errors.report(error)
    }
    setSending(false)
  }
  const submitter = new Button(button.createConfig({ text, handler: () => void submit() }))
  // Not disabled: it would lose the focus.
  const setSending = (sending: boolean) => {
    isSending = sending
    submitter.el.setAttribute('aria-disabled', String(sending))
  }
  form?.on('submit', () => void submit())
  return submitter
}
