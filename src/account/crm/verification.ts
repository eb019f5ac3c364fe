import type { CrmIntegration, VerificationField } from './integrations.ts'

type Values = Record<string, string>

/** What has been entered: the values to send, or else what to tell the user. */
type Verification = { values: Values; problem?: undefined } | { values?: undefined; problem: string }

const emailAddress = /^[\w.+-]+@(?:[a-z\d-]+\.)+[a-z\d]{2,}$/i

/** Picks the values that are right. They must be enough for the business's system to find the customer. */
export function verify({ verification_fields }: CrmIntegration, entered: Values): Verification {
  const { operator, fields } = verification_fields
  const right = fields.filter((field) => isRight(field, entered[field.id] ?? ''))
  const isEnough = operator === 'and' ? right.length === fields.length : right.length > 0
  if (isEnough) return { values: Object.fromEntries(right.map(({ id }) => [id, entered[id] ?? ''])) }
  return { problem: problemWith(operator, fields.length) }
}

function isRight({ type }: VerificationField, value: string): boolean {
  if (type === 'number') return value.trim() !== '' && Number.isFinite(Number(value))
  return type === 'email' ? emailAddress.test(value) : value !== ''
}

function problemWith(operator: string, count: number): string {
  if (operator !== 'and' && operator !== 'or') return ''
  if (count <= 1) return 'Please complete the field.'
  return operator === 'and' ? 'Please complete all fields.' : 'Please completed at least one field.'
}
