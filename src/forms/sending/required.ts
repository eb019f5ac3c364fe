import { alerts } from '../../ui/alerts.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { plainTitle } from '../plainTitle.ts'
import type { FormValues } from '../types.ts'

/** The checks of required fields, before a form goes to a service or leaves by e-mail. */
export const required = {
  /** The first required field without a value is named to the user. A group needs a value in one of its members. */
  isComplete(form: FormWidget): boolean {
    return tell(form, (field, values) =>
      Object.hasOwn(values, field.name) ? missingValue(field, values) : missingMember(field, values),
    )
  },

  /** The same without the groups. */
  hasOwnValues(form: FormWidget): boolean {
    return tell(form, (field, values) =>
      Object.hasOwn(values, field.name) ? missingValue(field, values) : undefined,
    )
  },
}

/** `missing` gives the title of what a field lacks, by its own values: boxes of other fields may have the same names. */
function tell(
  form: FormWidget,
  missing: (field: FormField, values: FormValues) => string | undefined,
): boolean {
  for (const field of form.fields) {
    if (!field.req || !canBeFilledIn(field)) continue
    const title = missing(field, field.read())
    if (title === undefined) continue
    alerts.alert('Required Field', `"${title}" must be completed to continue.`, () =>
      field.controls[0]?.focus(),
    )
    return false
  }
  return true
}

/** A field that depends on others may be out of sight: nobody is sent there, nor to a formula that waits for them. */
function canBeFilledIn({ controls, parts, isWaiting }: FormField): boolean {
  return controls.length > 0 && parts.some(({ shown }) => shown) && !isWaiting
}

function missingValue(field: FormField, values: FormValues): string | undefined {
  return isEmpty(values[field.name]) ? field.label : undefined
}

function missingMember(field: FormField, values: FormValues): string | undefined {
  const members = field.definition.child.filter(({ name }) => name)
  const hasValue = ({ name }: { name: string }) => values[name] != null && values[name] !== ''
  const missing = members.find((member) => member.req && !hasValue(member))
  if (missing) return plainTitle(missing.title)
  return members.some(hasValue) ? undefined : field.label
}

/** Unticked boxes are null, radio buttons without a choice an empty list. A 0 is empty here, unlike in a booking. */
export function isEmpty(value: unknown): boolean {
  return !value || (Array.isArray(value) && value.length === 0)
}
