/**
 * Messages that the user may look at before they go:
 *
 *     void emailComposer.compose({ subject: 'My order', data: { content, type: 'form_pdf' } })
 */
export { emailComposer, type EmailOptions } from './email.ts'
export { smsComposer } from './sms.ts'
