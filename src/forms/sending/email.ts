import { emailComposer, type EmailOptions } from '../../composers/index.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { photos } from '../photos.ts'
import { required } from './required.ts'

/** What an e-mail button says of its e-mail, besides the composer's options. */
interface ButtonOptions extends Partial<EmailOptions> {
  /** The form gets its first values back once it has been sent. */
  clearForm?: boolean | number | string
}

/** Sends a form by e-mail, as a PDF document that the builder's service makes of it. */
export const formEmail = {
  async send(form: FormWidget, field: FormField): Promise<void> {
    if (!required.hasOwnValues(form)) return
    const content = { ...form.getData(), form_tab_title: form.title }
    const { clearForm = 0, ...option } = field.option as ButtonOptions
    const isDirect = isTrue(option.autoSend)
    const clears = isTrue(clearForm) || (isDirect && clearForm === 0)
    const options: EmailOptions = {
      title: field.label,
      subject: form.title,
      data: {
        content,
        type: 'form_pdf',
        filename: String(field.definition.default_value ?? ''),
        tab_id: form.tab?.tab_id,
      },
      callback: () => clears && !form.parent && form.reset(),
      ...option,
    }
    if (form.dynamicTitle) options.subject += ` - ${form.dynamicTitle}`
    // The editor opens while the pictures are still being read.
    const pictures = photos.putInto(content)
    await emailComposer.compose({ ...options, promise: { done: (step) => void pictures.then(step) } })
  },
}

function isTrue(value: unknown): boolean {
  return value === true || value === 'true'
}
