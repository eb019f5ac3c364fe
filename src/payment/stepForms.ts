import {
  openForm,
  type FieldDefinition,
  type FieldMap,
  type FormOptions,
  type FormWidget,
} from '../forms/index.ts'
import { beginStep, type StepOptions } from './steps.ts'

type StepForm = Pick<FormOptions, 'fields' | 'data' | 'submitValidation' | 'submitFn'>

/** Opens the form of a step. It stays until the step takes it away: what was typed may have to be corrected. */
export function openStep<Answer>(
  title: string,
  form: StepForm,
  { hideTabbar, cancelFn }: StepOptions<Answer>,
): FormWidget {
  const opened = openForm(title, {
    ...form,
    autosave: false,
    submitType: true,
    saveButton: false,
    onCancel: cancelFn,
    tabbar: !hideTabbar,
    cls: 'rounded_buttons',
  })
  if (opened.page) beginStep(opened.page, hideTabbar)
  return opened
}

export function required(field: FieldDefinition): FieldDefinition {
  return { ...field, req: true }
}

/** The fields of a form, in their order. */
export function fieldMap(fields: readonly FieldDefinition[]): FieldMap {
  return Object.fromEntries(fields.map((field, order) => [String(order), { ...field, order }]))
}

/** What a form refuses to be sent without, each with the title of its alert. */
export function requiredRules(titles: Record<string, string>): FormOptions['submitValidation'] {
  return {
    fields: Object.entries(titles).map(([value, alertTitle]) => ({
      type: 'field',
      value,
      alertTitle,
      alert: 'Please complete all required fields. All fields with * are required.',
    })),
  }
}
