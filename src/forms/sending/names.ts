import { addMethods } from '../../core/publishedMethods.ts'
import { FormWidget } from '../form.ts'
import { apiSubmission } from './api.ts'
import { formEmail } from './email.ts'
import { required } from './required.ts'
import { submission } from './submission.ts'

/** What patches find of the sending of forms. */
export function publishSendingNames(): void {
  addMethods(FormWidget, submission, { _submitForm: 'send' })
  addMethods(FormWidget, apiSubmission, { _submitFormAPI: 'send' })
  addMethods(FormWidget, formEmail, { _emailForm: 'send' })
  addMethods(FormWidget, required, { _validateRequiredFields: 'isComplete' })
}
