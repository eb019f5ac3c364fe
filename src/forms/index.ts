/**
 * Forms for other features. A form of the builder or of your own, as a page:
 *
 *     const form = openForm('Delivery address', { fields, data: address, submitFn: (values) => check(values) })
 *     if (form.isValid()) send(form.getData())
 *     form.close()
 *
 * Inside a panel of yours:
 *
 *     const form = new forms.FormWidget('Reviews', { fields, submitFn })
 *     panel.add(form.panel)
 *     form.getField('days')?.setHidden(true)
 */
import './forms.css'

export { forms, openForm } from './openForm.ts'
export { parentOf, type FormWidget } from './form.ts'
export type { FormField } from './formField.ts'
export type { FieldDefinition, FieldMap, FormOptions, FormParent, FormValues } from './types.ts'

/** The path of forms and record lists that lie on each other. */
export { Breadcrumb, type Crumb } from './breadcrumb.ts'

/** Values and services that the app's configuration describes. */
export type { ApiDescriptor, FormReply, TypedValue } from './valueTypes.ts'
