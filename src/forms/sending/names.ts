import { addMethods } from '../../core/publishedMethods.ts'
import { FormWidget } from '../form.ts'
import { submission } from './submission.ts'

/** What patches find of the sending of forms. */
export function publishSendingNames(): void {
  addMethods(FormWidget, submission, { _submitForm: 'send' })
}
