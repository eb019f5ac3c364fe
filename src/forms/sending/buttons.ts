import { closeKeyboard } from '../../screen/fields.ts'
import { submitButton } from '../../ui/submitButton.ts'
import type { FieldType } from '../fieldTypes.ts'
import { submission } from './submission.ts'

/** The buttons in a form. */
export const buttonFields: Record<string, FieldType> = {
  submitButton: {
    build({ label, definition }, form) {
      const send = () => {
        closeKeyboard()
        return submission.send(form)
      }
      const button = submitButton({ text: label, send })
      button.addCls(`submitButton ${definition.cls ?? ''}`)
      return button
    },
  },
}
