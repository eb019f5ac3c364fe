import { Button } from '../../screen/button.ts'
import { closeKeyboard } from '../../screen/fields.ts'
import { messageBox } from '../../screen/messageBox.ts'
import { submitButton } from '../../ui/submitButton.ts'
import type { FieldType } from '../fieldTypes.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { photos } from '../photos.ts'
import { apiSubmission } from './api.ts'
import { formEmail } from './email.ts'
import './sending.css'
import { submission } from './submission.ts'

/** The buttons in a form that send it or delete its record. */
export const buttonFields: Record<string, FieldType> = {
  submitButton: sendButton((form) => submission.send(form)),
  submitButtonAPI: sendButton((form, field) => apiSubmission.send(form, field)),
  emailButton: sendButton((form, field) => formEmail.send(form, field)),

  /** There while a record is being edited. */
  deleteButton: {
    build({ label }, form) {
      if (!form.record) return undefined
      const question = 'Are you sure you want to permanently delete this record?'
      const ask = () =>
        messageBox.confirm(label, question, (answer) => {
          if (answer === 'yes') form.remove()
        })
      return [
        { xtype: 'component' },
        new Button({ text: label, cls: 'deleteButton', ui: 'plain', handler: ask }),
      ]
    },
  },
}

/** Forms on their way. Whichever button is tapped, a form is sent once at a time. */
const sending = new WeakSet<FormWidget>()

function sendButton(send: (form: FormWidget, field: FormField) => Promise<void>): FieldType {
  return {
    build(field, form) {
      if (form.options.hideFields?.Submit) return undefined
      const button = submitButton({
        text: field.label,
        async send() {
          if (sending.has(form) || !form.panel.check()) return
          sending.add(form)
          closeKeyboard()
          try {
            if (await photos.areThere(form)) await send(form, field)
          } finally {
            sending.delete(form)
          }
        },
      })
      button.addCls(`submitButton ${field.definition.cls ?? ''}`)
      return button
    },
  }
}
