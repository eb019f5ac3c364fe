import { alerts } from '../../ui/alerts.ts'
import type { FormWidget } from '../form.ts'
import { typedValues } from '../typedValues.ts'
import { isEmpty } from './required.ts'

/** The checks before a form is saved or sent. */
export const validation = {
  /** The first value that is empty, or a number below 1, shows its alert. */
  meetsRules(form: FormWidget): boolean {
    const rules = form.options.submitValidation?.fields ?? []
    const values = Object.values(typedValues.resolveAll(form, rules))
    const broken =
      rules[values.findIndex((value) => isEmpty(isNumeric(value) ? Math.trunc(Number(value)) : value))]
    if (broken) {
      alerts.alert(broken.alertTitle ?? '', broken.alert ?? 'Some of the form data entered is incorrect')
    }
    return !broken
  },
}

/** Numbers and the texts of numbers. */
export function isNumeric(value: unknown): boolean {
  return value !== '' && typeof value !== 'object' && !Number.isNaN(Number(value))
}
